export type TransferOptions = {
  signal: AbortSignal;
  onProgress: (received: number, total: number) => void;
  /** The failure that stands for an answer without the file. */
  refusal: (status: number) => Error;
};

/** The answer to a request for a file; its body reports how far it has come. */
export async function transfer(address: string, { signal, onProgress, refusal }: TransferOptions) {
  const answer = await fetch(address, { signal });
  const type = answer.headers.get('Content-Type');
  // A school's filter, or a network's sign-in page, answers as if it were the file.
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
