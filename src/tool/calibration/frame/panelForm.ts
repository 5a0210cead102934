/**
 * Gives the function that fills a panel's form with what the recorder tells. What the user has changed in the open panel
 * stays.
 */
export function panelForm<Form extends object>(form: Form, isOpen: () => boolean) {
  const read = { ...form };
  return (told: Partial<Form>): void => {
    for (const key of Object.keys(told) as (keyof Form)[])
      if (!isOpen() || form[key] === read[key]) form[key] = told[key] as Form[keyof Form];
    Object.assign(read, told);
  };
}
