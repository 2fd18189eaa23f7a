#!/usr/bin/env python3
"""Puts the page together: pack.py PROGRAM ASSETS RESOURCES PAGE
PROGRAM is the linked game without its ending, ASSETS and RESOURCES hold the content as the native game finds it,
PAGE is the folder to fill. Names tell what is in a file, so browsers may keep all but index.html for ever; beside
each file lies a compressed one, for servers that send those."""
import hashlib, json, pathlib, re, subprocess, sys

program, assets, resources, page = map(pathlib.Path, sys.argv[1:])
# What the menus read. The rest comes while the player looks at them, each map when it is chosen.
HOME = ("UI/", "Content/", "Notices/", "Art/Sky/", "Art/Brands/", "Audio/menu_music.ogg", "Audio/ui_click.ogg")
KEPT = set()


def part_of(path):
    if path.startswith("Art/Maps/"):
        return path.split("/")[2]
    if path.startswith("UI/Maps/"):
        return "match" if path == "UI/Maps/block.webp" else pathlib.Path(path).stem
    return "home" if path.startswith(HOME) else "match"


def write(name, ending, content):
    """Into the page, under a name that changes with the content."""
    file = page / f"{name}-{hashlib.sha256(content).hexdigest()[:12]}{ending}"
    small = file.with_name(file.name + ".br")
    if not small.exists():
        file.write_bytes(content)
        subprocess.run(["brotli", "--quality=9", "--force", "--output=" + str(small), str(file)], check=True)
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
    bytes_of = [content[path].read_bytes() for path in paths]
    index[name] = {"url": write(name, ".part", b"".join(bytes_of)),
                   "files": [["/content/" + path, len(data)] for path, data in zip(paths, bytes_of)]}

values = {
    "PARTS": json.dumps(index, separators=(",", ":")),
    "HOME": index["home"]["url"],
    "WASM": write("zorvane", ".wasm", program.with_suffix(".wasm").read_bytes()),
    "SCRIPT": write("zorvane", ".js", program.with_suffix(".js").read_bytes()),
}
html = (pathlib.Path(__file__).parent / "index.html").read_text()
(page / "index.html").write_text(re.sub(r"@(\w+)@", lambda found: values[found[1]], html))
for file in page.iterdir():
    if file.name not in KEPT | {"index.html"}:
        file.unlink()
