import { once } from 'node:events';
import { PassThrough } from 'node:stream';
import type { S3 } from '@aws-sdk/client-s3';
import { uploadObject } from '../../../connections/awsClients';

const BUFFERED_BYTES = 1024 ** 2;

export interface S3Target {
  bucket: string;
  key: string;
  bucketOwner?: string | undefined;
}

/** Writes one object while its content comes into being. There is no object until it is finished. */
export class S3ObjectWriter {
  readonly #body = new PassThrough({ highWaterMark: BUFFERED_BYTES });
  readonly #done: Promise<unknown>;
  #failure: unknown;

  constructor(client: S3, { bucket, key, bucketOwner }: S3Target) {
    const params = {
      Bucket: bucket,
      Key: key,
      Body: this.#body,
      ContentType: 'application/json',
      ...(bucketOwner && { ExpectedBucketOwner: bucketOwner }),
    };
    this.#done = uploadObject(client, params);
    this.#done.catch(failure => {
      this.#failure = failure;
    });
    // The upload says the same.
    this.#body.on('error', () => {});
  }

  /** Waits while the upload is behind. */
  async write(text: string): Promise<void> {
    if (this.#failure) throw this.#failure;
    if (!this.#body.write(text)) await Promise.race([once(this.#body, 'drain'), this.#done]);
  }

  async finish(): Promise<void> {
    this.#body.end();
    await this.#done;
  }

  abort(error: Error): void {
    this.#body.destroy(error);
  }
}
