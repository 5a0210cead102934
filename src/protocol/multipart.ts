const withFullBreaks = (text: string) => text.replace(/\r\n?|\n/g, "\r\n");
/** What would end a name's quotes or its line. */
const escaped = (name: string) => name.replace(/["\r\n]/g, encodeURIComponent);

/** Writes a form as browsers do. `new Response(form)` does too, but WebKit can't read it back when it holds a file. */
export async function packForm(form: FormData) {
  // Stands between the parts. Nobody can guess it, so none of them holds it.
  const mark = `form-${crypto.getRandomValues(new Uint32Array(4)).join("-")}`;
  const parts: BlobPart[] = [];
  for (const [name, value] of form) {
    parts.push(`--${mark}\r\nContent-Disposition: form-data; name="${escaped(withFullBreaks(name))}"`);
    if (typeof value === "string") parts.push(`\r\n\r\n${withFullBreaks(value)}\r\n`);
    else {
      const type = value.type || "application/octet-stream";
      parts.push(`; filename="${escaped(value.name)}"\r\nContent-Type: ${type}\r\n\r\n`, value, "\r\n");
    }
  }
  const data = new Uint8Array(await new Blob([...parts, `--${mark}--\r\n`]).arrayBuffer());
  return { header: { "Content-Type": `multipart/form-data; boundary=${mark}` }, data };
}
