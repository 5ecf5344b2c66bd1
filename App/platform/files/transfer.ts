export type TransferOptions = {
  signal: AbortSignal;
  onProgress: (received: number, total: number) => void;
  /** Returns the error to throw if the reply doesn't contain the file. */
  errorForStatus: (status: number) => Error;
};

/** Requests a file. The progress is reported while the caller reads `body`. */
export async function requestFile(
  address: string,
  { signal, onProgress, errorForStatus }: TransferOptions,
) {
  const response = await fetch(address, { signal });
  const type = response.headers.get('Content-Type');
  // A school's web filter or the sign-in page of a Wi-Fi network may reply in place of the server, with status 200.
  if (!response.ok || type?.startsWith('text/html')) throw errorForStatus(response.status);
  const total = Number(response.headers.get('Content-Length') ?? 0);
  let received = 0;
  const counter = new TransformStream<Uint8Array, Uint8Array>({
    transform(bytes, controller) {
      received += bytes.byteLength;
      onProgress(received, total);
      controller.enqueue(bytes);
    },
  });
  return { body: response.body?.pipeThrough(counter) ?? null, type };
}
