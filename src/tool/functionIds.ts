/** Whether a recorder with these function ids has all that a page needs. */
export const isSupport = (ids: readonly string[], needed: readonly string[]) => needed.every((id) => ids.includes(id));
