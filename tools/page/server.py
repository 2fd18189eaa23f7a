#!/usr/bin/env python3
"""server.py FOLDER: offers the game's page on this machine, until Ctrl+C."""
import functools, http.server, os, sys


class Files(http.server.SimpleHTTPRequestHandler):
    """Sends compressed files where they lie beside the others."""
    extensions_map = {".html": "text/html", ".js": "text/javascript", ".wasm": "application/wasm",
                      "": "application/octet-stream"}
    small = False

    def send_head(self):
        self.path = self.path.split("?")[0]
        kind = self.guess_type(self.path)
        self.small = ("br" in self.headers.get("Accept-Encoding", "") and
                      os.path.exists(self.translate_path(self.path) + ".br"))
        if self.small:
            self.path += ".br"
            self.extensions_map = {**self.extensions_map, ".br": kind}
        return super().send_head()

    def end_headers(self):
        if self.small:
            self.send_header("Content-Encoding", "br")
        # All names but that of the page itself change with what is in the file.
        named = self.path.split("/")[-1] not in ("", "index.html")
        self.send_header("Cache-Control", "max-age=31536000, immutable" if named else "no-cache")
        super().end_headers()

    def log_message(self, *_):
        pass


def serve(folder, port=0):
    """Not yet listening to anybody: call its serve_forever()."""
    return http.server.ThreadingHTTPServer(("127.0.0.1", port), functools.partial(Files, directory=folder))


if __name__ == "__main__":
    try:
        server = serve(sys.argv[1], 8080)
    except OSError:  # somebody has that one
        server = serve(sys.argv[1])
    print(f"Play at http://localhost:{server.server_port}/ (Ctrl+C ends it)", flush=True)
    try:
        server.serve_forever()
    except KeyboardInterrupt:
        print()
