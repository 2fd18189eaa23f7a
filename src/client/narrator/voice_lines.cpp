#include "client/narrator/voice_lines.h"

#include <array>

#include "base/random.h"
#include "base/text.h"

namespace zrv {

std::string speaker_label(std::string_view role) {
  return role == "driver" ? "DRIVE-BY" : upper_case(std::string(role));
}

const VoiceLine* pick_line(std::string_view role, std::string_view prefix, Random& random) {
  std::array<const VoiceLine*, std::size(VOICE_LINES)> fitting;
  std::size_t count = 0;
  for (const VoiceLine& line : VOICE_LINES)
    if (line.role == role && line.id.starts_with(prefix)) fitting[count++] = &line;
  return count == 0 ? nullptr : fitting[static_cast<std::size_t>(random.whole(0, std::int64_t(count) - 1))];
}

}  // namespace zrv
