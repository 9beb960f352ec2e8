/** What the program itself speaks to, beside AWS. */
export interface ProductServices {
  /** Where new versions are announced. */
  updates: string;
  /** Where crashes are reported to. */
  crashReports: string;
  /** Writes code from a sentence. */
  codeCompletion: string;
}

/** Without an address the program does nothing of the kind, and has no settings for it. */
export const productServices: Partial<ProductServices> = {};
