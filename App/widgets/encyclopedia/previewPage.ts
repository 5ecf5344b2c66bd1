import script from './previewScript.ts';

const escapeAttribute = (text: string) =>
  text.replace(/[&<>"]/g, (letter) => `&#${letter.charCodeAt(0)};`);

/**
 * The preview page sends this text to the app when the user closes the preview. Any other text that it sends is the URL
 * of an article that the user opens.
 */
export const CLOSED_MESSAGE = 'closeModal';

/**
 * Returns an HTML page with a short preview of an article. If there is no preview, the page shows the full article or a
 * link to it. Show the page only in a `SandboxedFrame`, which has no access to the app: the preview script comes from a
 * third party, and loads content from the internet.
 */
export const createPreviewHtml = (articleUrl: string) => `<!DOCTYPE html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1.0, maximum-scale=1.0">
<script>
  // Makes the preview script use its layout for phones on all devices: the preview is at the bottom of the page.
  window.matchMedia = () => ({ matches: true });
</script>
<script>${script.replaceAll('</script', '<\\/script')}</script>
<style>
  #open-in-tab { margin: 25vh 20px 0; text-align: center; font: 14px/20px -apple-system, BlinkMacSystemFont, 'Segoe UI', Roboto, Helvetica, Arial, sans-serif; }
  #open-in-tab a { display: inline-block; margin-top: 12px; padding: 12px 16px; border-radius: 3px; background: #1F419B; color: #FFF; font-weight: 600; text-decoration: none; }
</style>
</head>
<body>
<div id="open-in-tab" hidden>
  This page opens in a tab of its own.<br>
  <a id="article" target="_blank" rel="noopener" href="${escapeAttribute(articleUrl)}">Open page</a>
</div>
<script>
  const sendToApp = (text) =>
    window.ReactNativeWebView ? window.ReactNativeWebView.postMessage(text) : window.parent.postMessage(text, '*');
  const article = document.getElementById('article');
  const openFullPage = () => {
    // Some encyclopedias other than Wikipedia forbid being shown in a frame. In a browser, the frame would stay empty,
    // so the page shows a link that opens the article in a new tab.
    if (window.ReactNativeWebView || /(^|\\.)wikipedia\\.org$/.test(article.hostname)) {
      sendToApp(article.href);
      location.href = article.href;
    } else document.getElementById('open-in-tab').hidden = false;
  };
  wikipediaPreview.init({ lang: 'en', detectLinks: true });
  window.addEventListener('load', () => {
    // Only articles have a preview. The page "Category:Snails" is not an article, but "Life:_A_Tale" is one.
    const title = article.dataset.wpTitle;
    const isArticle = title && title !== 'Main_Page' && !/^[^:_]+:[^_]/.test(title);
    if (isArticle) article.dispatchEvent(new PointerEvent('pointerenter'));
    else openFullPage();
  });
  new MutationObserver(() => {
    const card = document.querySelector('.wp-touch-popup');
    for (const link of document.querySelectorAll('.wp-touch-popup a[target=_blank]')) {
      link.target = '_self';
      link.addEventListener('click', () => sendToApp(link.href));
    }
    if (card && card.innerHTML && card.style.visibility === 'hidden') sendToApp('${CLOSED_MESSAGE}');
  }).observe(document.body, { subtree: true, childList: true, attributes: true, attributeFilter: ['style'] });
</script>
</body>
</html>`;
