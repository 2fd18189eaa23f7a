#!/usr/bin/env python3
"""Puts the page together: pack.py PROGRAM ASSETS RESOURCES PAGE
PROGRAM is the linked game without its ending, ASSETS and RESOURCES hold the content as the native game finds it,
PAGE is the folder to fill. Names tell what is in a file, so browsers may keep all but index.html for ever; beside
each file lies a compressed one, for servers that send those."""
import hashlib, json, pathlib, re, subprocess, sys

program, assets, resources, page = map(pathlib.Path, sys.argv[1:])
# What the menus read. The rest comes while the player looks at them, each map when it is chosen.
HOME = ("UI/", "Content/", "Notices/", "Art/Sky/", "Art/Brands/", "Audio/ui_click.ogg")
VOICES = ("Audio/menu_music.ogg", "Audio/ambient_night.ogg", "Audio/Voices/", "Art/Audio/Narrator/")
# Millions of bytes that players wait for, compressed. Whatever goes beyond belongs in a part that comes later.
MOST = {"home": 3.0, "match": 6.0}
KEPT = set()


def part_of(path):
    if path.startswith("Art/Maps/"):
        return path.split("/")[2]
    if path.startswith("UI/Maps/"):
        return "match" if path == "UI/Maps/block.webp" else pathlib.Path(path).stem
    return "home" if path.startswith(HOME) else "voices" if path.startswith(VOICES) else "match"


def read(path):
    """Of fonts that have signs only: those that the game writes."""
    if not path.startswith("UI/Fonts/NotoSansSymbols"):
        return content[path].read_bytes()
    sources = [file for folder in (pathlib.Path(__file__).parents[1], assets) for file in folder.rglob("*")
               if file.suffix in (".cpp", ".h", ".json")]
    signs = sorted({ord(sign) for file in sources for sign in file.read_text() if ord(sign) > 127})
    # In its folder: without a UTF-8 locale the program understands no letters of other languages in a path.
    return subprocess.run(["hb-subset", "--unicodes=" + ",".join(f"{sign:x}" for sign in signs), "--output-file=-",
                           content[path].name], cwd=content[path].parent, check=True, stdout=subprocess.PIPE).stdout


def write(name, ending, content):
    """Into the page, under a name that changes with the content."""
    file = page / f"{name}-{hashlib.sha256(content).hexdigest()[:12]}{ending}"
    small = file.with_name(file.name + ".br")
    if not small.exists():
        file.write_bytes(content)
        begun = small.with_suffix(".begun")  # whoever stops the build must not leave half of it
        subprocess.run(["brotli", "--quality=9", "--force", "--output=" + str(begun), str(file)], check=True)
        begun.rename(small)
    KEPT.update((file.name, small.name))
    return file.name


page.mkdir(parents=True, exist_ok=True)
content = {}
for root in (resources, assets):  # what is written by hand goes before what is made
    for file in sorted(root.rglob("*")):
        if file.is_file():
            content[file.relative_to(root).as_posix()] = file
for file in (resources / "Art/Street").glob("*"):  # may be a link to another build's folder
    content["Art/Street/" + file.name] = file
parts = {}
for path in sorted(content):
    parts.setdefault(part_of(path), []).append(path)
index = {}
for name, paths in parts.items():
    bytes_of = [read(path) for path in paths]
    index[name] = {"url": write(name, ".part", b"".join(bytes_of)),
                   "files": [["/content/" + path, len(data)] for path, data in zip(paths, bytes_of)]}

values = {
    "PARTS": json.dumps(index, separators=(",", ":")),
    "HOME": index["home"]["url"],
    "WASM": write("zorvane", ".wasm", program.with_suffix(".wasm").read_bytes()),
    "SCRIPT": write("zorvane", ".js", program.with_suffix(".js").read_bytes()),
}
needed = {"home": [index["home"]["url"], values["WASM"], values["SCRIPT"]], "match": [index["match"]["url"]]}
for name, files in needed.items():
    size = sum((page / (file + ".br")).stat().st_size for file in files) / 1e6
    print(f"page: {name} takes {size:.2f} MB")
    if size > MOST[name]:
        sys.exit(f"page: {name} must not take more than {MOST[name]} MB: move what can wait into another part")

html = (pathlib.Path(__file__).parent / "index.html").read_text()
(page / "index.html").write_text(re.sub(r"@(\w+)@", lambda found: values[found[1]], html))
for file in page.iterdir():
    if file.name not in KEPT | {"index.html"}:
        file.unlink()
