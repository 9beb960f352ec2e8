let answer: boolean | undefined;

/**
 * Whether a graphics card draws the page. Without one, as on many remote desktops, every frame over a blurred backdrop
 * takes a fifth of a second, so that typing lags.
 */
export function canBlurSmoothly(): boolean {
  answer ??= !/^$|swiftshader|llvmpipe|softpipe|basic render/i.test(rendererName());
  return answer;
}

function rendererName(): string {
  if (typeof OffscreenCanvas === 'undefined') return '';
  const context = new OffscreenCanvas(1, 1).getContext('webgl');
  const info = context?.getExtension('WEBGL_debug_renderer_info');
  return context && info ? String(context.getParameter(info.UNMASKED_RENDERER_WEBGL)) : '';
}
