// zrv_map make CONTENT [MAP]: writes the routes and the cover of one map or of all.
// zrv_map check CONTENT [MAP]: tells the faults of one map or of all; exit code 1 when there are any.
// zrv_map draw CONTENT MAP FILE.png: draws it from above.
// CONTENT is the folder that holds Content/Maps.
#include <chrono>
#include <cstdio>
#include <string>
#include <vector>

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/resources.h"
#include "sim/map/maps.h"
#include "tools/map_tool/checks.h"
#include "tools/map_tool/cover_points.h"
#include "tools/map_tool/passage.h"
#include "tools/map_tool/plan.h"
#include "tools/map_tool/ways.h"

namespace zrv::map_tool {
namespace {

namespace fs = std::filesystem;

// Whole centimetres of height leave out the air under standing feet.
Json record(const Vec3& v) {
  return {snap_milli(v.x), std::round(v.y * 100.0) / 100.0, snap_milli(v.z)};
}

// One entry a line, so that changes can be read.
std::string lines(const Json& list) {
  std::string text = "[";
  for (std::size_t i = 0; i < list.size(); ++i) text += (i == 0 ? "\n    " : ",\n    ") + to_text(list[i]);
  return text + "\n  ]";
}

std::string routes_file(const Ways& ways) {
  Json nodes = Json::array(), edges = Json::array();
  for (const Vec3& at : ways.nodes) nodes.push_back({{"id", nodes.size()}, {"position", record(at)}});
  for (const auto& [a, b] : ways.edges) edges.push_back({a, b});
  return "{\n  \"schema_version\": 1,\n  \"nodes\": " + lines(nodes) + ",\n  \"edges\": " + lines(edges) +
         "\n}\n";
}

std::string cover_file(const std::vector<ZrvCoverMap::Point>& points) {
  Json list = Json::array();
  for (const auto& point : points) {
    Json peeks = Json::array();
    if (point.peeks & ZrvCoverMap::PEEK_OVER) peeks.push_back("over");
    if (point.peeks & ZrvCoverMap::PEEK_LEFT) peeks.push_back("left");
    if (point.peeks & ZrvCoverMap::PEEK_RIGHT) peeks.push_back("right");
    list.push_back({{"id", list.size()},
                    {"p", record(point.position)},
                    {"f", {snap_milli(point.facing.x), snap_milli(point.facing.z)}},
                    {"h", point.low ? "low" : "high"},
                    {"peek", std::move(peeks)},
                    {"links", Json::array()},
                    {"n", point.entry}});
  }
  return "{\n  \"schema_version\": 1,\n  \"points\": " + lines(list) + "\n}\n";
}

bool write(const fs::path& file, std::string_view text) {
  if (write_file(file, text)) return true;
  std::fprintf(stderr, "Can't write %s\n", file.c_str());
  return false;
}

int make_map(const fs::path& content, const std::string& id) {
  const LogCapture quiet;  // about files that are still missing
  const Resources resources({content});
  const fs::path folder = content / "Content/Maps";
  std::size_t nodes = 0, edges = 0;
  {
    const ZrvMaps maps(resources);
    const ZrvMapData* map = maps.load_map(id);
    if (!map) {
      std::fprintf(stderr, "Can't read the map %s\n", id.c_str());
      return 1;
    }
    ZrvArena arena(*map);
    add_barrels(arena);
    const Ways ways = find_ways(arena, Floor(arena));
    nodes = ways.nodes.size(), edges = ways.edges.size();
    if (!write(folder / (id + ".nav.json"), routes_file(ways))) return 1;
  }
  const ZrvMaps maps(resources);
  ZrvArena arena(*maps.load_map(id));
  add_barrels(arena);
  const auto cover = find_cover(arena, Floor(arena));
  if (!write(folder / (id + ".cover.json"), cover_file(cover))) return 1;
  std::printf("%s: %zu nodes, %zu edges, %zu cover points\n", id.c_str(), nodes, edges, cover.size());
  return 0;
}

int make(const fs::path& content, const std::vector<std::string>& wanted) {
  const Resources resources({content});
  const ZrvMaps maps(resources);
  for (const std::string& id : wanted.empty() ? maps.ids() : wanted)
    if (const int code = make_map(content, id); code != 0) return code;
  return 0;
}

std::vector<std::string> faults_of(const ZrvMaps& maps, const std::string& id) {
  const LogCapture log;
  const ZrvMapData* map = maps.load_map(id);
  std::vector<std::string> faults = log.errors();
  if (!map && faults.empty()) faults.emplace_back("maps.json doesn't list it");
  if (!map) return faults;
  ZrvArena arena(*map);
  add_barrels(arena);
  for (std::string& fault : check_map(arena, Floor(arena))) faults.push_back(std::move(fault));
  return faults;
}

int check(const fs::path& content, const std::vector<std::string>& wanted) {
  const Resources resources({content});
  const ZrvMaps maps(resources);
  bool sound = true;
  for (const std::string& id : wanted.empty() ? maps.ids() : wanted)
    for (const std::string& fault : faults_of(maps, id)) {
      std::printf("%s: %s\n", id.c_str(), fault.c_str());
      sound = false;
    }
  return sound ? 0 : 1;
}

int draw(const fs::path& content, const std::string& id, const fs::path& file) {
  const Resources resources({content});
  const ZrvMaps maps(resources);
  const ZrvMapData* map = maps.load_map(id);
  if (!map) {
    std::fprintf(stderr, "Can't read the map %s\n", id.c_str());
    return 1;
  }
  Plan plan{ZrvArena(*map)};
  plan.add_contents();
  plan.add_routes();
  plan.add_cover();
  return write(file, plan.png()) ? 0 : 1;
}

int run(const std::vector<std::string>& arguments) {
  const std::size_t count = arguments.size();
  const std::string command = count > 0 ? arguments[0] : "";
  if (command == "make" && count >= 2) return make(arguments[1], {arguments.begin() + 2, arguments.end()});
  if (command == "check" && count >= 2) return check(arguments[1], {arguments.begin() + 2, arguments.end()});
  if (command == "draw" && count == 4) return draw(arguments[1], arguments[2], arguments[3]);
  std::fputs("Usage: zrv_map make|check CONTENT [MAP]\n       zrv_map draw CONTENT MAP FILE.png\n", stderr);
  return 2;
}

}  // namespace
}  // namespace zrv::map_tool

int main(int count, char** arguments) {
  return zrv::map_tool::run({arguments + 1, arguments + count});
}
