/*
 * In a browser build this asks the page's JavaScript how much of a part has come and whether it is
 * lost; any other build answers at once that everything is there.
 */
#include "base/content_parts.h"

#ifdef __EMSCRIPTEN__
#include <emscripten.h>

// clang-format off
EM_JS(double, zrv_content_part, (const char* name), { return Module.contentPart(UTF8ToString(name)); });
EM_JS(bool, zrv_part_lost, (const char* name), { return Module.partLost(UTF8ToString(name)); });
// clang-format on
#endif

namespace zrv {

double arrived([[maybe_unused]] const std::string& part) {
#ifdef __EMSCRIPTEN__
  return zrv_content_part(part.c_str());
#else
  return 1.0;
#endif
}

bool is_cut_off([[maybe_unused]] const std::string& part) {
#ifdef __EMSCRIPTEN__
  return zrv_part_lost(part.c_str());
#else
  return false;
#endif
}

// "Art/Maps/docks/docks.scn" comes in "docks".
std::string part_of_street(std::string_view path) {
  constexpr std::string_view MAPS = "Art/Maps/";
  if (!path.starts_with(MAPS)) return std::string(MATCH_PART);
  path.remove_prefix(MAPS.size());
  // Without a further slash find() gives npos, and the whole rest is the name.
  return std::string(path.substr(0, path.find('/')));
}

}  // namespace zrv
