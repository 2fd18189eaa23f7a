// The map of the project, kept true: which folder may include what.
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <string_view>

#include <gtest/gtest.h>

#include "project_paths.h"

namespace fs = std::filesystem;

namespace {

// clang-format off
struct Folder { std::string_view name, may_use; };
constexpr Folder FOLDERS[] = {
  // folder     may use, apart from itself
  {"base",      ""},
  {"sim",       "base"},
  {"net",       "base sim"},
  {"engine",    "base"},
  {"server",    "base sim net"},
  {"client",    "base sim net engine"},
  {"main.cpp",  "base sim net engine server client"},
  {"practice_main.cpp", "client"},
  {"backend",   "base sim net"},
  {"tools",     "base sim net engine server client backend assets"},
};

// Rooms of src/client. Each may use itself and those before it.
constexpr std::string_view ROOMS[] = {
  "services", "device", "player", "played", "quality", "input", "menu", "narrator", "settings", "weapons", "people",
  "world", "hud", "assist", "effects", "play", "shop", "offers", "update", "support", "screens", "road", "link", "lobby",
  "shell", "client",
};

// Headers of libraries that only a few folders may see; most of them not even in headers there.
struct Library { std::string_view header, folders; bool sources_only; };
constexpr Library LIBRARIES[] = {
  {"SDL",       "engine",                                       true},
  {"GLES",      "engine",                                       true},
  {"EGL/",      "engine",                                       true},
  {"enet/",     "net",                                          true},
  {"curl/",     "net",                                          true},
  {"openssl/",  "net backend tools",                            true},
  {"ranges",    "",                                             false},  // clang 14 cannot compile its views
  {"thread",    "base net engine server client backend tools",  false},
};
// clang-format on

bool lists(std::string_view words, std::string_view word) {
  return (" " + std::string(words) + " ").find(" " + std::string(word) + " ") != std::string::npos;
}

// "src/sim/match/match.h" belongs to sim, "tools/assets/main.cpp" to tools.
std::string folder_of(std::string_view file) {
  if (file.starts_with("src/")) file.remove_prefix(4);
  return std::string(file.substr(0, file.find('/')));
}

// "client/hud/layout/arc.h" stands in the room "hud", "client/services.h" is one of its own.
std::string_view room_of(std::string_view file) {
  file.remove_prefix(std::string_view("client/").size());
  return file.substr(0, file.find_first_of("/."));
}

std::string room_fault(std::string_view file, std::string_view name) {
  const auto at = std::ranges::find(ROOMS, room_of(file));
  const auto used = std::ranges::find(ROOMS, room_of(name));
  if (at == std::end(ROOMS)) return "no rule says where this room stands";
  return used <= at ? "" : std::string(room_of(name)) + " is no room before " + std::string(room_of(file));
}

// Why `file` may not include `name`; empty when it may.
std::string fault(std::string_view file, std::string_view name, bool quoted) {
  const std::string folder = folder_of(file);
  const auto* row = std::ranges::find(FOLDERS, folder, &Folder::name);
  if (row == std::end(FOLDERS)) return "no rule says what " + folder + " may use";
  if (quoted) {
    const std::string used = folder_of(name);
    if (used == "client" && folder == used) return room_fault(file.substr(4), name);
    if (used == folder || lists(row->may_use, used)) return "";
    return folder + " may use only: " + folder + " " + std::string(row->may_use);
  }
  for (const Library& library : LIBRARIES) {
    if (!name.starts_with(library.header)) continue;
    if (!lists(library.folders, folder)) return "only for: " + std::string(library.folders);
    if (library.sources_only && !file.ends_with(".cpp")) return "only in .cpp files";
  }
  return "";
}

// One line for each include of the text that breaks a rule.
std::string faults(const std::string& file, std::istream& text) {
  std::string found, line;
  for (int number = 1; std::getline(text, line); ++number) {
    if (!line.starts_with("#include ") || line.size() < 11) continue;
    const std::string name = line.substr(10, line.find_first_of(">\"", 10) - 10);
    const bool quoted = line[9] == '"' || fs::exists(fs::path(ZRV_SOURCE_DIR) / "src" / name);
    const std::string why = fault(file, name, quoted);
    if (!why.empty()) found += file + ":" + std::to_string(number) + ": " + line + "  // " + why + "\n";
  }
  return found;
}

TEST(Includes, StayInsideTheMap) {
  const fs::path root = ZRV_SOURCE_DIR;
  int files = 0;
  for (const char* top : {"src", "backend", "tools"}) {
    if (!fs::exists(root / top)) continue;
    for (const auto& entry : fs::recursive_directory_iterator(root / top)) {
      const std::string kind = entry.path().extension();
      if (kind != ".h" && kind != ".cpp") continue;
      std::ifstream text(entry.path());
      EXPECT_EQ(faults(entry.path().lexically_relative(root), text), "");
      ++files;
    }
  }
  EXPECT_GT(files, 0);
}

TEST(Includes, BreachesAreFound) {
  const struct {
    const char *file, *line;
    bool allowed;
  } cases[] = {
      {"src/sim/match/match.h", "#include \"base/math.h\"", true},
      {"src/sim/match/match.h", "#include \"net/transport.h\"", false},
      {"src/sim/match/match.h", "#include <base/math.h>", true},
      {"src/base/log.cpp", "#include \"sim/content.h\"", false},
      {"src/base/log.cpp", "#include <sim/content.h>", false},
      {"src/base/log.cpp", "#include \"math.h\"", false},
      {"src/engine/window/window.cpp", "#include <SDL2/SDL.h>", true},
      {"src/engine/window/window.h", "#include <SDL2/SDL.h>", false},
      {"src/client/menu/theme.cpp", "#include <SDL2/SDL.h>", false},
      {"src/client/hud/layout/arc.h", "#include \"client/menu/theme.h\"", true},
      {"src/client/hud/layout/arc.h", "#include \"client/hud/hud.h\"", true},
      {"src/client/hud/hud.cpp", "#include \"client/play/match_view.h\"", false},
      {"src/client/hud/hud.cpp", "#include \"client/services.h\"", true},
      {"src/client/hud/hud.cpp", "#include \"client/client.h\"", false},
      {"src/client/helpers/all.cpp", "#include \"client/services.h\"", false},
      {"src/client/client.cpp", "#include \"client/shell/shell.h\"", true},
      {"src/client/services.h", "#include \"client/player/account.h\"", false},
      {"src/sim/bots/bots.cpp", "#include <thread>", false},
      {"src/helpers/all.h", "#include <vector>", false},
  };
  for (const auto& c : cases) {
    std::istringstream text(c.line);
    EXPECT_EQ(faults(c.file, text).empty(), c.allowed) << c.file << ": " << c.line;
  }
}

}  // namespace
