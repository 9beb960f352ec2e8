import { fileIdOf, fileReference, MAX_UPLOAD_BYTES, UPLOAD_TOO_LARGE } from '../../../shared/protocol/browserMode';

/** Asks the server that the page came from. Fails with what the server says. */
export async function callServer(path: string, options?: RequestInit): Promise<Record<string, unknown>> {
  const answer = await fetch(`/api/${path}`, options).catch(() => undefined);
  const body = await answer?.json().catch(() => undefined);
  if (!answer?.ok) throw new Error(body?.error || 'Could not reach Sorvanta');
  return body ?? {};
}

/** Gives a file of the user to the backend, and its reference to the page. */
export async function uploadFile(file: File): Promise<string> {
  if (file.size > MAX_UPLOAD_BYTES) throw new Error(UPLOAD_TOO_LARGE);
  const headers = { 'Content-Type': 'application/octet-stream' };
  return referenceIn(
    await callServer(`files?name=${encodeURIComponent(file.name)}`, { method: 'POST', headers, body: file }),
  );
}

/** The reference of a file that the backend will write and the browser then downloads. */
export async function reserveDownload(name: string): Promise<string> {
  return referenceIn(await callServer(`downloads?name=${encodeURIComponent(name)}`, { method: 'POST' }));
}

function referenceIn({ filePath, name }: Record<string, unknown>): string {
  return fileReference(fileIdOf(String(filePath)), String(name));
}

export async function readUploadedText(reference: string): Promise<string> {
  const answer = await fetch(addressOf(fileIdOf(reference)));
  if (!answer.ok) throw new Error('Could not read the selected file');
  return answer.text();
}

/** Lets the browser save a file of the session, under the name that the server gives it. */
export function downloadFile(reference: string, name = ''): void {
  const link = document.createElement('a');
  link.href = addressOf(fileIdOf(reference));
  link.download = name;
  document.body.append(link);
  link.click();
  link.remove();
}

function addressOf(id: string): string {
  return `/api/files/${encodeURIComponent(id)}`;
}
