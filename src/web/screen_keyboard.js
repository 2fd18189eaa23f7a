// A phone shows its keyboard for a field of the page only. This one lies unseen where the game's own is, and hands on
// what is typed.
Module.typeText = (() => {
  const BEFORE = Array(64).fill("\u00a0");  // something to delete
  const field = document.createElement("input");
  field.setAttribute("aria-label", "Text");
  field.setAttribute("style", "position: fixed; opacity: 0; border: 0; padding: 0; font-size: 16px; pointer-events: none");
  let known = BEFORE;

  const press = (kind, values) => dispatchEvent(new KeyboardEvent(kind, values));
  field.addEventListener("input", () => {
    const now = Array.from(field.value);
    let same = 0;
    while (same < known.length && known[same] === now[same]) ++same;
    for (let i = same; i < known.length; ++i)
      for (const kind of ["keydown", "keyup"]) press(kind, { code: "Backspace", keyCode: 8 });
    for (const sign of now.slice(same)) press("keypress", { charCode: sign.codePointAt(0) });
    known = now;
  });

  return (on, x, y, width, height) => {
    if (!on) return field.remove();
    Object.assign(field.style, { left: `${x}px`, top: `${y}px`, width: `${width}px`, height: `${height}px` });
    if (field.isConnected) return;
    document.body.append(field);
    known = BEFORE;
    field.value = known.join("");
    field.focus({ preventScroll: true });
  };
})();
