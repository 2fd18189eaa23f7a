// The player's files lie in the browser's database: read before the game starts, written after each change.
Module.preRun = [].concat(Module.preRun || [], () => {
  const FOLDER = "/player";
  ENV.ZRV_USER_DATA = FOLDER;
  FS.mkdir(FOLDER);
  FS.mount(IDBFS, {}, FOLDER);
  addRunDependency("player files");
  FS.syncfs(true, () => removeRunDependency("player files"));

  // Only what has changed: another tab may have written the rest since.
  const keep = paths => IDBFS.getDB(FOLDER, (error, database) => {
    if (!database) return;  // a browser that keeps nothing
    const store = database.transaction(IDBFS.DB_STORE_NAME, "readwrite").objectStore(IDBFS.DB_STORE_NAME);
    for (const path of paths) {
      if (!FS.analyzePath(path).exists) store.delete(path);
      else for (let at = path; at !== FOLDER; at = PATH.dirname(at))
        IDBFS.loadLocalEntry(at, (error, entry) => store.put(entry, at));
    }
  });
  // Every change ends with one of these: the game writes a new file and gives it the old one's name.
  for (const call of ["rename", "unlink"]) {
    const real = FS[call];
    FS[call] = (...paths) => {
      real(...paths);
      if (paths[0].startsWith(FOLDER)) setTimeout(keep, 0, paths);
    };
  }
});
