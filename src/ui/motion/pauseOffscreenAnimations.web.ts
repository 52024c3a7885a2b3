/** Pauses infinite animations while their element is outside the viewport. */
export function pauseOffscreenAnimations() {
  const sight = new IntersectionObserver((entries) => {
    for (const { target, isIntersecting } of entries)
      (target as HTMLElement).style.animationPlayState = isIntersecting ? '' : 'paused';
  });
  document.addEventListener('animationstart', ({ target }) => {
    const view = target as Element;
    if (getComputedStyle(view).animationIterationCount.includes('infinite')) sight.observe(view);
  });
}
