/** Markup and signs such as `&amp;` become what they stand for. Nothing in such a document can run. */
export const plainText = (html: string) => new DOMParser().parseFromString(html, 'text/html').body.textContent ?? '';
