/** Pixels that a fast scroll moves in one frame. */
const STEP = { scrollTop: 400, scrollLeft: 200 };
const FRAMES = 150;

/** Scrolls on in every frame and gives how long each took, in milliseconds. */
export async function scrollFrames(
  element: Element,
  direction: keyof typeof STEP,
  onFrame: (frame: number) => void,
): Promise<number[]> {
  const times: number[] = [];
  let before = await nextFrame();
  for (let frame = 0; frame < FRAMES; frame++) {
    element[direction] += STEP[direction];
    onFrame(frame);
    const now = await nextFrame();
    times.push(now - before);
    before = now;
  }
  element[direction] = 0;
  return times;
}

function nextFrame(): Promise<number> {
  return new Promise(resolve => requestAnimationFrame(() => resolve(performance.now())));
}
