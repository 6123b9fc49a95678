#!/usr/bin/python3
"""Runs the examples of the pages: examples.py OZRFORM OZRSHELL PAGE...

An example is a block that begins with ```ozr, or with ```ozr shell when it needs a machine that runs. Its comments of
the form /* > text */ are the lines that it prints. A block that begins with ```ozr NAME.ozr or ```xml NAME.xml is a
file beside the examples that follow; they find it in their root, too, as well as a ```csv or ```json one. An example
that names such a file runs with each encoding that it claims to read. A page in another language has the same examples.
The server "http://orders.example" is one of our own, which answers with what it was sent.
"""
import re
import subprocess
import sys
import tempfile
import threading
from http.server import BaseHTTPRequestHandler, ThreadingHTTPServer
from pathlib import Path


class Orders(BaseHTTPRequestHandler):
    orders = b""

    def do_POST(self):
        Orders.orders = self.rfile.read(int(self.headers["Content-Length"]))
        self.do_GET()

    def do_GET(self):
        self.send_response(200)
        self.send_header("Content-Type", "application/json")
        self.send_header("Content-Length", str(len(Orders.orders)))
        self.end_headers()
        self.wfile.write(Orders.orders)

    def log_message(self, *_):
        pass


def examples_of(page):
    return re.findall(r"^```(?:ozr|(?:xml|csv|json)(?= )) ?(shell|[\w.]+\.\w+|)\n(.*?)^```",
                      page.read_text(encoding="utf-8"), re.DOTALL | re.MULTILINE)


def encodings_of(example, files):
    if not any(f"/{name}" in example for name in files):
        return ["utf-8"]
    return ["utf-8", "utf-8-sig"] if '"UTF-8"' in example or "xmlDOMImplementation" in example else ["cp932", "utf-8-sig"]


def run(command, example, folder, server):
    example = example.replace("orders.example", f"localhost:{server.server_port}")
    with tempfile.NamedTemporaryFile(suffix=".ozr", dir=folder) as file:
        file.write(b"\xef\xbb\xbf" + example.encode())
        file.flush()
        done = subprocess.run([*command, file.name], stdout=subprocess.PIPE, stderr=subprocess.STDOUT, timeout=100)
        return done.stdout.decode()


def main():
    form, shell, *pages = sys.argv[1:]
    server = ThreadingHTTPServer(("localhost", 0), Orders)
    threading.Thread(target=server.serve_forever, daemon=True).start()
    failures = count = 0
    for page in map(Path, pages):
        examples = examples_of(page)
        if page.parent.name == "ja" and examples != examples_of(page.parent.parent / page.name):
            failures += 1
            print(f"--- {page} has other examples than its English twin")
        files = {}
        with tempfile.TemporaryDirectory() as folder:
            Path(folder, "root").mkdir()
            for kind, example in examples:
                if "." in kind:
                    Path(folder, kind).write_text(example, encoding="utf-8-sig")
                    files[kind] = example
                    continue
                count += 1
                command = [shell, "--work", folder] if kind else [form]
                promised = "".join(line + "\n" for line in re.findall(r"/\* > (.*?) \*/", example))
                for encoding in encodings_of(example, files):
                    for name, text in files.items():
                        Path(folder, "root", name).write_text(text, encoding=encoding)
                    if (printed := run(command, example, folder, server)) != promised:
                        failures += 1
                        print(f"--- {page}\n{example}--- with files in {encoding} prints\n{printed}")
    print(f"{count} examples, {failures} of them wrong")
    sys.exit(failures > 0 or count == 0)


main()
