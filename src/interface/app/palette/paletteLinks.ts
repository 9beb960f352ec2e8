/*
 * Builds the palette's link entries once, when the module loads, from a fixed list of help pages.
 */
import BookOpen from 'lucide-react/icons/book-open';
import { productLinks } from '../../../shared/productLinks';
import type { PaletteEntry } from './paletteEntries';

const GUIDE = 'https://docs.aws.amazon.com/amazondynamodb/latest/developerguide';

/**
 * An address may be undefined, and such a page gets no entry. The address also serves as subtext,
 * so a search can match it too.
 */
const pages: [label: string, address: string | undefined][] = [
  ['Run DynamoDB on your computer', `${GUIDE}/DynamoDBLocal.html`],
  ['DynamoDB with JavaScript', `${GUIDE}/programming-with-javascript.html`],
  ['DynamoDB with Python', `${GUIDE}/programming-with-python.html`],
  ['Design tables well', `${GUIDE}/best-practices.html`],
  ['Contact support', productLinks.support],
];

/** Pages that help. */
export const PALETTE_LINKS: readonly PaletteEntry[] = pages.flatMap(([label, address]) =>
  address ? [{ label, subtext: address, icon: BookOpen, action: { type: 'link', address } }] : [],
);
