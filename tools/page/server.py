#!/usr/bin/env python3
"""server.py FOLDER: offers the game's page on this machine, until Ctrl+C."""
import functools, http.server, os, sys


class Files(http.server.SimpleHTTPRequestHandler):
    """Sends compressed files where they lie beside the others."""
    extensions_map = {".html": "text/html", ".js": "text/javascript", ".wasm": "application/wasm",
                      "": "application/octet-stream"}
    small = kept = False

    def send_head(self):
        self.path = self.path.split("?")[0]
        kind, file = self.guess_type(self.path), self.translate_path(self.path)
        # All names but that of the page itself change with what is in the file.
        self.kept = os.path.isfile(file) and os.path.basename(file) != "index.html"
        self.small = "br" in self.headers.get("Accept-Encoding", "") and os.path.exists(file + ".br")
        if self.small:
            self.path += ".br"
            self.extensions_map = {**self.extensions_map, ".br": kind}
        return super().send_head()

    def end_headers(self):
        if self.small:
            self.send_header("Content-Encoding", "br")
        self.send_header("Cache-Control", "max-age=31536000, immutable" if self.kept else "no-cache")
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
