// The player's files lie in the browser's database: read before the game starts, written after each change.
Module.preRun = [].concat(Module.preRun || [], () => {
  const FOLDER = "/player";
  ENV.ZRV_USER_DATA = FOLDER;
  FS.mkdir(FOLDER);
  FS.mount(IDBFS, {}, FOLDER);
  addRunDependency("player files");
  FS.syncfs(true, () => removeRunDependency("player files"));

  let writing = false, changed = false;
  const keep = () => {
    changed = true;
    if (writing) return;
    writing = true;
    changed = false;
    FS.syncfs(false, () => {
      writing = false;
      if (changed) keep();
    });
  };
  // Every change ends with one of these: the game writes a new file and gives it the old one's name.
  for (const call of ["rename", "unlink"]) {
    const real = FS[call];
    FS[call] = (...paths) => {
      real(...paths);
      if (paths[0].startsWith(FOLDER)) setTimeout(keep);
    };
  }
});
