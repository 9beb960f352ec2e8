/**
 * Where the menu leads outside the program. An entry without an address is left out of the menu,
 * so that nobody can click on what goes nowhere.
 */
export interface ProductLinks {
  website: string;
  changelog: string;
  /** An e-mail address. */
  feedback: string;
  support: string;
  issues: string;
  resources: string;
  shortcuts: string;
  offlineGuide: string;
  social: string;
  privacyPolicy: string;
  licence: string;
}

export const productLinks: Partial<ProductLinks> = {};
