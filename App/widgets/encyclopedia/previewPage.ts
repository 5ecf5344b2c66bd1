import script from './previewScript.ts';

const asAttribute = (text: string) =>
  text.replace(/[&<>"]/g, (letter) => `&#${letter.charCodeAt(0)};`);

/** What the page says when its card was closed; else it names the article that it goes on to. */
export const CLOSED = 'closeModal';

/**
 * The card of an article, as a page of its own. It stands in a frame without rights in the app: the card's script and
 * everything that it fetches come from outside.
 */
export const previewPage = (article: string) => `<!DOCTYPE html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1.0, maximum-scale=1.0">
<script>
  // On every device the card rises from the foot of the page, as it does on narrow ones.
  window.matchMedia = () => ({ matches: true });
</script>
<script>${script.replaceAll('</script', '<\\/script')}</script>
</head>
<body>
<a id="article" hidden href="${asAttribute(article)}">Article</a>
<script>
  const tell = (text) =>
    window.ReactNativeWebView ? window.ReactNativeWebView.postMessage(text) : window.parent.postMessage(text, '*');
  wikipediaPreview.init({ lang: 'en', detectLinks: true });
  window.addEventListener('load', () => 
    document.getElementById('article').dispatchEvent(new PointerEvent('pointerenter')),
  );
  new MutationObserver(() => {
    const card = document.querySelector('.wp-touch-popup');
    for (const link of document.querySelectorAll('.wp-touch-popup a[target=_blank]')) {
      link.target = '_self';
      link.addEventListener('click', () => tell(link.href));
    }
    if (card && card.innerHTML && card.style.visibility === 'hidden') tell('${CLOSED}');
  }).observe(document.body, { subtree: true, childList: true, attributes: true, attributeFilter: ['style'] });
</script>
</body>
</html>`;
