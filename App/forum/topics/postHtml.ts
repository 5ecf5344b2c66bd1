/** What editors of texts write; anything else between angle brackets was typed by somebody who meant it so. */
const MARKUP =
  /<\/?(?:p|br|div|span|b|strong|i|em|u|s|a|ul|ol|li|h\d|img|table|blockquote|pre|code|font|su[bp]|hr)(?:\s[^<>]*)?\/?>/i;

/** Posts are HTML, but those from the app are as they were typed: with lines, and with "x<y" in them. */
export const postHtml = (content = '') =>
  MARKUP.test(content) ? content : content.replaceAll('<', '&lt;').replaceAll('\n', '<br>');
