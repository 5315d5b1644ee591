/** A page for the shell to print. The markup comes from the window, so it may load nothing and run nothing. */
export function printDocument(title: string, styles: string, markup: string): string {
  return `<!doctype html>
<html>
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'; img-src data:; font-src data:">
<title>${title}</title>
<style>${styles}</style>
</head>
<body>${markup}</body>
</html>`;
}
