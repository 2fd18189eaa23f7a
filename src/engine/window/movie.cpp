#include "engine/window/movie.h"

#include <cstdint>
#include <string>
#include <vector>

#include "base/files.h"
#include "engine/window/window.h"

namespace zrv {

bool Movie::keep(const Window& window) {
  const std::vector<std::uint8_t> file = encode_png(window.picture());
  const std::string number = std::to_string(++frames_);
  const std::string name = "frame-" + std::string(5 - std::min<std::size_t>(number.size(), 5), '0') + number;
  clock_.advance_us(std::int64_t{frames_} * 1'000'000 / FRAMES_A_SECOND - clock_.us());
  return !file.empty() &&
         write_file(folder_ / (name + ".png"), {reinterpret_cast<const char*>(file.data()), file.size()});
}

}  // namespace zrv
