// Runs in the page before its own scripts, for whoever plays it without hands.

// When each frame of the game began and ended. In each, its clock goes on by `hurry` more milliseconds; while that is
// so, nothing is drawn.
self.frames = [];
self.hurry = 0;
{
  let ahead = 0;
  const now = performance.now.bind(performance), request = requestAnimationFrame;
  performance.now = () => now() + ahead;
  self.requestAnimationFrame = step => request(() => {
    const from = now();
    ahead += hurry;
    step(performance.now());
    frames.push([from, now()]);
  });
  const context = WebGL2RenderingContext.prototype;
  for (const call of ["drawArrays", "drawElements", "drawArraysInstanced", "drawElementsInstanced"]) {
    const draw = context[call];
    context[call] = function (...what) { if (!hurry) draw.apply(this, what); };
  }
}

// Somebody looks at another tab, or comes back.
self.showPage = shown => {
  Object.defineProperty(document, "hidden", { value: !shown, configurable: true });
  document.dispatchEvent(new Event("visibilitychange"));
};

// A gamepad, as browsers show them. Its buttons and sticks are there to be changed.
self.plugPad = id => {
  const button = () => ({ pressed: false, touched: false, value: 0 });
  self.pad = { id, index: 0, connected: true, mapping: "standard", timestamp: 0, axes: [0, 0, 0, 0],
               buttons: Array.from({ length: 17 }, button) };
  navigator.getGamepads = () => [pad];
  dispatchEvent(Object.assign(new Event("gamepadconnected"), { gamepad: pad }));
};
