import type { Server } from "node:net";

export async function attach(_server: Server) {}
