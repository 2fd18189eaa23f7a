// The content comes in parts (base/content_parts.h). Module.parts, written by pack.py, names the file of each with
// the files in it, by path and length.
Module.contentPart = (() => {
  const there = {};  // how much of each, 0 to 1
  const lost = {};   // whether its connection is, by part
  const tellLost = (name, now) => {
    lost[name] = now;
    Module.tellLost(now);
  };
  Module.partLost = name => !!lost[name];

  // There are no files before the program has its memory.
  const memory = new Promise(resolve => {
    Module.preRun = [].concat(Module.preRun || [], () => {
      addRunDependency("home");
      resolve();
    });
  });

  const SILENCE = 15000;  // ms, after which a connection counts as lost: browsers may wait for minutes

  async function load(name) {
    const { url, files } = Module.parts[name];
    const size = files.reduce((sum, file) => sum + file[1], 0);
    const call = new AbortController();
    let silent;
    const listen = () => {
      clearTimeout(silent);
      silent = setTimeout(() => call.abort(), SILENCE);
    };
    listen();
    const answer = await Module.get(url, call.signal);
    const bytes = new Uint8Array(size);
    let at = 0;
    for (const reader = answer.body.getReader();;) {
      const { done, value } = await reader.read();
      if (done) break;
      listen();
      tellLost(name, false);
      bytes.set(value, at);
      at += value.length;
      there[name] = (0.99 * at) / size;
    }
    clearTimeout(silent);
    if (at !== size) throw new Error(`${url}: ${at} bytes`);
    await memory;
    let from = 0;
    for (const file of files) {  // Emscripten's optimizer cannot take a list apart
      FS.mkdirTree(file[0].slice(0, file[0].lastIndexOf("/")));
      FS.writeFile(file[0], bytes.subarray(from, (from += file[1])), { canOwn: true });
    }
    there[name] = 1;
  }

  // A lost connection is tried again by whoever still asks.
  return name => {
    if (!(name in there)) {
      there[name] = 0;
      load(name).catch(error => {
        console.warn(`${name}: ${error}`);
        tellLost(name, true);
        setTimeout(() => delete there[name], 2000);
      });
    }
    return there[name] || 0;
  };
})();

// What the menus need comes beside the program, which waits for it.
{
  const wait = setInterval(() => {
    const part = Module.contentPart("home");
    Module.tellProgress(part);
    if (part < 1) return;
    clearInterval(wait);
    removeRunDependency("home");
  }, 50);
}
