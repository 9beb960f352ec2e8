import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { format } from 'node:util';
import winston from 'winston';

export type LogLevel = 'info' | 'warn' | 'error';

export interface Logger {
  info(...values: unknown[]): void;
  warn(...values: unknown[]): void;
  error(...values: unknown[]): void;
}

/** Changes the values of a message before they are written anywhere. */
export type LogHook = (values: unknown[]) => unknown[];

export interface LogFileOptions {
  directory: string;
  fileName: string;
  /** In bytes; a full file is set aside and the older one removed. */
  maxSize?: number;
}

const hooks: LogHook[] = [];
let programLog: winston.Logger | undefined;

/** The program's log. Silent until `openProgramLog` says where to write. */
export const logger: Logger = loggerOver(() => programLog);

export function addLogHook(hook: LogHook): void {
  hooks.push(hook);
}

export function openProgramLog(options: LogFileOptions & { alsoConsole?: boolean }): void {
  const transports: winston.transport[] = [fileTransport(options)];
  if (options.alsoConsole) transports.push(new winston.transports.Console({ stderrLevels: ['info', 'warn', 'error'] }));
  programLog = winston.createLogger({ format: lines, transports });
}

/** A log of its own for one long task, such as a file import. */
export function createLogger(options: LogFileOptions): Logger & { filePath: string; close(): void } {
  const log = winston.createLogger({ format: lines, transports: [fileTransport(options)] });
  return {
    ...loggerOver(() => log),
    filePath: join(options.directory, options.fileName),
    // Ends the log once all of it is written; to close it would lose what waits.
    close: () => void log.end(),
  };
}

const lines = winston.format.combine(
  winston.format.timestamp(),
  winston.format.printf(({ timestamp, level, message }) => `${timestamp} ${level.padEnd(5)} ${message}`),
);

function fileTransport({ directory, fileName, maxSize = 5_000_000 }: LogFileOptions): winston.transport {
  // Account numbers and names of tables are nobody else's business.
  mkdirSync(directory, { recursive: true, mode: 0o700 });
  return new winston.transports.File({
    options: { flags: 'a', mode: 0o600 },
    dirname: directory,
    filename: fileName,
    maxsize: maxSize,
    maxFiles: 2,
    tailable: true,
  });
}

function loggerOver(target: () => winston.Logger | undefined): Logger {
  const write = (level: LogLevel, values: unknown[]) => {
    const log = target();
    if (!log) return;
    const shown = hooks.reduce((current, hook) => hook(current), values);
    log.log(level, format(...shown));
  };
  return {
    info: (...values) => write('info', values),
    warn: (...values) => write('warn', values),
    error: (...values) => write('error', values),
  };
}
