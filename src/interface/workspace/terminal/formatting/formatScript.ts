import FormatWorker from './formatScript.worker?worker';

/** JavaScript in even writing, without semicolons at the ends of statements. Nothing when it has a mistake. */
export async function formatScript(text: string): Promise<string | undefined> {
  // The formatter is large, and takes a moment to load.
  const worker = new FormatWorker();
  try {
    return await new Promise<string | undefined>((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<string | undefined>) => resolve(data);
      worker.onerror = () => reject(new Error('The code formatter did not start. Restart Sorvanta and try again.'));
      worker.postMessage(text);
    });
  } finally {
    worker.terminate();
  }
}
