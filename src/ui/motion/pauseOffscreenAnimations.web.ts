/** Pauses infinite animations while their element is outside the viewport. */
export function pauseOffscreenAnimations() {
  const intersectionObserver = new IntersectionObserver((entries) => {
    // An empty string removes the inline value, so the stylesheet's play state applies again.
    for (const { target, isIntersecting } of entries)
      (target as HTMLElement).style.animationPlayState = isIntersecting ? '' : 'paused';
  });
  // This event bubbles, so one listener also covers elements added later.
  document.addEventListener('animationstart', ({ target }) => {
    const view = target as Element;
    if (getComputedStyle(view).animationIterationCount.includes('infinite'))
      intersectionObserver.observe(view);
  });
}
