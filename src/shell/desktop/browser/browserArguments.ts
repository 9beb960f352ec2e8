import type { WindowOptions } from '../types';

export interface BrowserArguments {
  profileDirectory: string;
  /** The name that leads to the page server, and to nothing else. */
  host: string;
  port: number;
  isHeadless: boolean;
  /** Whether the program runs as root, for whom the browser has no sandbox. */
  isRoot: boolean;
  more: readonly string[];
}

const DISABLED_FEATURES = [
  'BackForwardCache',
  'MediaRouter',
  'OptimizationHints',
  'Translate',
  // A process in reserve for the next site: there is none.
  'SpareRendererForSitePerProcess',
  // With it the browser forgets the compiled scripts of the page and compiles them again at every start.
  'BackgroundResourceFetch',
].join();

/** Makes an ordinary browser the window of one program: no offers, no updates, no questions of its own. */
const QUIET = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-breakpad',
  '--disable-client-side-phishing-detection',
  '--disable-component-extensions-with-background-pages',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-domain-reliability',
  '--disable-extensions',
  `--disable-features=${DISABLED_FEATURES}`,
  '--disable-quic',
  '--disable-search-engine-choice-screen',
  '--disable-sync',
  '--hide-crash-restore-bubble',
  // Nothing of ours is kept there, and the system's key ring would ask for a password.
  '--password-store=basic',
  '--use-mock-keychain',
  // Without it a bar above the page warns about the host rule below.
  '--test-type',
];

/** A window in the background still receives data and draws progress. */
const AWAKE = [
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
];

/** Every name but that of the page server is unknown: the browser calls its maker at each start, whatever it is told. */
function resolverRules({ host, port }: BrowserArguments): string {
  return `MAP ${host}:80 127.0.0.1:${port}, MAP * ~NOTFOUND, EXCLUDE 127.0.0.1`;
}

/** What starts the browser with one window, or opens one more when it runs already. */
export function browserArguments(options: BrowserArguments, address: string, window: WindowOptions): string[] {
  const { x, y, width, height } = window;
  return [
    `--user-data-dir=${options.profileDirectory}`,
    `--host-resolver-rules=${resolverRules(options)}`,
    // Nor may a proxy look up names for it.
    '--no-proxy-server',
    ...QUIET,
    ...AWAKE,
    // When the system ends the browser, as at log-out, what the pages stored last is lost: of one second, not of five.
    '--enable-aggressive-domstorage-flushing',
    ...(options.isHeadless ? ['--headless=new'] : []),
    ...(options.isRoot ? ['--no-sandbox'] : []),
    ...options.more,
    `--window-size=${width},${height}`,
    ...(x === undefined || y === undefined ? [] : [`--window-position=${x},${y}`]),
    `--app=${address}`,
  ];
}
