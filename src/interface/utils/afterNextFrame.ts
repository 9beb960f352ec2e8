/** Windows that nobody sees paint no frames. */
const LONGEST_FRAME = 100;

/** Runs a task once the page has painted what it shows now. Gives a way to call it off. */
export function afterNextFrame(run: () => void): () => void {
  const timer = setTimeout(() => {
    cancelAnimationFrame(frame);
    run();
  }, LONGEST_FRAME);
  let afterFrame: ReturnType<typeof setTimeout> | undefined;
  const frame = requestAnimationFrame(() => {
    clearTimeout(timer);
    afterFrame = setTimeout(run);
  });
  return () => {
    clearTimeout(timer);
    cancelAnimationFrame(frame);
    clearTimeout(afterFrame);
  };
}
