// zrv_certificates FOLDER: writes an authority and a server's identity for this machine, good for 30 days:
// authority.pem, server.pem and server.key.
#include <cstdio>

#include "base/files.h"
#include "tools/local/certificates.h"

int main(int count, char** arguments) {
  using namespace zrv;
  if (count != 2 || arguments[1][0] == '-') {
    std::fputs("Usage: zrv_certificates FOLDER\n", stderr);
    return 2;
  }
  Files folder(arguments[1]);
  const Certificate authority = make_authority("zorvane on this machine");
  const Certificate server = issue_certificate(authority, "DNS:localhost,IP:127.0.0.1");
  const bool written = folder.write("authority.pem", authority.certificate) &&
                       folder.write("server.pem", server.certificate) &&
                       folder.write("server.key", server.key);
  if (!written) std::fprintf(stderr, "Can't write to %s\n", arguments[1]);
  return written ? 0 : 1;
}
