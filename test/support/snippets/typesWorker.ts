import { type TypesRequest, writeTypes } from '../../../src/interface/codegen/types/writeTypes';

/** Stands for the worker that writes types: there are none without a browser. */
export class TypesWorker {
  onmessage = (_event: { data: { text: string } }) => {};

  async postMessage(request: TypesRequest): Promise<void> {
    this.onmessage({ data: { text: await writeTypes(request) } });
  }

  terminate(): void {}
}
