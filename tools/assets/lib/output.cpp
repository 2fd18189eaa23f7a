/*
 * Writes files below the root, making their folders first, and remembers in `failed_` that a write
 * went wrong while later ones go on.
 */
#include "assets/lib/output.h"

#include <cstdio>
#include <fstream>

namespace zrv::assets {

void Output::write(std::string_view path, std::string_view text) {
  const std::filesystem::path file = root_ / path;
  std::error_code ignored;  // the stream below tells
  std::filesystem::create_directories(file.parent_path(), ignored);
  std::ofstream out(file, std::ios::binary);
  out.write(text.data(), static_cast<std::streamsize>(text.size()));
  // Closing flushes what is still buffered, so a full disk shows in the test below.
  out.close();
  if (out) return;
  failed_ = true;
  std::fprintf(stderr, "cannot write %s\n", file.c_str());
}

void Output::write(std::string_view path, const Bytes& bytes) {
  write(path, std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
}

}  // namespace zrv::assets
