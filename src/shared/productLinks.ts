/** Where the program's menus and buttons lead outside it. */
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

/** What has no address here is left out wherever it would stand, so that nobody can press what goes nowhere. */
export const productLinks: Partial<ProductLinks> = {};
