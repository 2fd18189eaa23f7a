// A binary glTF file that holds nothing but its description.
#pragma once

#include <string>

#include "base/json.h"

namespace zrv {

inline std::string glb(const Json& description) {
  const std::string json = description.dump();
  std::string file = "glTF";
  const auto add_word = [&](std::size_t word) {
    for (int shift = 0; shift < 32; shift += 8) file += static_cast<char>(word >> shift & 255);
  };
  add_word(2);
  add_word(20 + json.size());
  add_word(json.size());
  return file + "JSON" + json;
}

}  // namespace zrv
