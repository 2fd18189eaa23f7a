// zrv_build_identity FILE ROOT NAME...: writes the identity of a build that ships these files, named
// by their paths below ROOT.
#include <cstdio>
#include <map>
#include <string>

#include "base/files.h"
#include "sim/wire/contracts.h"

int main(int count, char** arguments) {
  using namespace zrv;
  if (count < 4) {
    std::fputs("Usage: zrv_build_identity FILE ROOT NAME...\n", stderr);
    return 2;
  }
  const std::filesystem::path root = arguments[2];
  std::map<std::string, std::string> content;
  for (int i = 3; i < count; ++i) {
    auto bytes = read_file(root / arguments[i]);
    if (!bytes) {
      std::fprintf(stderr, "Can't read %s\n", arguments[i]);
      return 1;
    }
    content[arguments[i]] = std::move(*bytes);
  }
  const Json identity{{"protocol_version", ZrvContracts::PROTOCOL},
                      {"content_hash", ZrvContracts::content_hash(content)}};
  if (!write_file(arguments[1], to_text(identity) + '\n')) {
    std::fprintf(stderr, "Can't write %s\n", arguments[1]);
    return 1;
  }
  return 0;
}
