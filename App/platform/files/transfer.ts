export type TransferOptions = {
  signal: AbortSignal;
  onProgress: (received: number, total: number) => void;
  /** Returns the error to throw if the reply doesn't contain the file. */
  refusal: (status: number) => Error;
};

/** Requests a file. The progress is reported while the caller reads `body`. */
export async function transfer(address: string, { signal, onProgress, refusal }: TransferOptions) {
  const answer = await fetch(address, { signal });
  const type = answer.headers.get('Content-Type');
  // A school's web filter or the sign-in page of a Wi-Fi network may reply in place of the server, with status 200.
  if (!answer.ok || type?.startsWith('text/html')) throw refusal(answer.status);
  const total = Number(answer.headers.get('Content-Length') ?? 0);
  let received = 0;
  const counter = new TransformStream<Uint8Array, Uint8Array>({
    transform(bytes, out) {
      received += bytes.byteLength;
      onProgress(received, total);
      out.enqueue(bytes);
    },
  });
  return { body: answer.body?.pipeThrough(counter) ?? null, type };
}
