/**
 * Reads a blob into a data URL, turning the reader's events into a promise that rejects when
 * reading fails.
 */
export function dataUrlOf(content: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error ?? new Error("Unable to read file"));
    reader.readAsDataURL(content);
  });
}
