/*
 * The simulated page has byte arrays of its own, which the AWS SDK does not know as such.
 * Import this before anything that loads the SDK in a test of the interface.
 */
globalThis.Uint8Array = Object.getPrototypeOf(Buffer);
