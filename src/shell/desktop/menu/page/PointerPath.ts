/** Pixels by which the way may miss the submenu: hands don't move in straight lines. */
const TOLERANCE = 12;

/** The way of the pointer, by which a menu knows that it only crosses an entry on its way to an open submenu. */
export class PointerPath {
  #last: { clientX: number; clientY: number } | undefined;

  /** Takes the pointer's next place, and tells whether it moves towards this box. */
  leadsTo(next: MouseEvent, target: DOMRect | undefined): boolean {
    const last = this.#last;
    this.#last = next;
    if (!last || !target) return false;
    const distance = target.left > last.clientX ? target.left - next.clientX : target.right - next.clientX;
    const movement = next.clientX - last.clientX;
    if (movement === 0 || Math.sign(movement) !== Math.sign(distance)) return false;
    const arrival = next.clientY + ((next.clientY - last.clientY) * distance) / movement;
    return arrival > target.top - TOLERANCE && arrival < target.bottom + TOLERANCE;
  }
}
