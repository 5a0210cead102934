import { ref } from "vue";
import { useDevicePage } from "../../kit/useDevicePage.ts";
import { readPorts, readStates, type SerialPortRecord } from "../port.ts";

/** Reads the ports after `atMs`, and at 500 ms their states, which old firmware doesn't have. */
export function usePortList(command: string, stateCommand: string, atMs: number) {
  const ports = ref<SerialPortRecord[]>();
  const states = ref<string[]>([]);
  const page = useDevicePage({
    queries: () => [
      [command, atMs],
      [stateCommand, 500],
    ],
    optional: [stateCommand],
    replies: {
      [command]: (fields) => {
        const read = readPorts(fields);
        if (!read) return false;
        ports.value = read;
      },
      [stateCommand]: (fields) => {
        states.value = readStates(fields);
      },
    },
  });
  return { page, ports, states };
}
