interface Restriction {
  carInfo: {
    /** The vehicle identification number: while the rule is on, it has exactly this length. */
    vim: { enable: boolean; length: number };
  };
}

const row = (length: number): Restriction => ({ carInfo: { vim: { enable: false, length } } });

const rows: Record<string, Restriction> = {
  zh: row(17),
  ...Object.fromEntries(["en", "tw", "ru", "th", "es", "vi", "pt-PT", "ar", "lv"].map((code) => [code, row(999)])),
};

/** What a language's edition demands of a form; a language without a row demands nothing. */
export const restricted = (language: string): Restriction | undefined => rows[language];
