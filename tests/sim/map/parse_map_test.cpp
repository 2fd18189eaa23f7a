#include "sim/map/parse_map.h"

#include <gtest/gtest.h>

#include "base/json.h"
#include "base/log.h"

namespace zrv {
namespace {

Json smallest_map() {
  return *parse_json(R"({
    "schema_version": 1, "id": "yard", "title": "Rail yard", "half": [20, 80],
    "zones": [{"at": [0, 0, 0], "label": "A"}, {"at": [5, 1, 0], "title": "B · Depot · North"},
              {"at": [0, 0, 9], "title": "Tower"}],
    "rpg": [[1, 0, 1], [-1000, 0, 1]],
    "spawns": {"turf": {"red": [[1, 0, 0], [2, 0, 0], [3, 0, 0], [4, 0, 0]],
                        "blue": [[5, 0, 0], [6, 0, 0], [7, 0, 0], [8, 0, 0]]}},
    "buildings": [{"rect": [0, 0, 10, 8], "floors": 2}],
    "solids": [{"t": "box", "c": [0, 0, 0], "s": [1, 1, 1]}]
  })");
}

Json changed(const char* place, const char* value) {
  Json map = smallest_map();
  map[Json::json_pointer(place)] = *parse_json(value);
  return map;
}

TEST(ParseMap, FillsDefaults) {
  const auto map = parse_map(smallest_map(), "yard");
  ASSERT_TRUE(map);
  EXPECT_EQ(map->place_name, "RAIL YARD");
  EXPECT_EQ(map->theme, "night");
  EXPECT_EQ(map->wall_height, 4.0);
  EXPECT_EQ(map->scene_path, "Art/Maps/yard/yard.scn");
  EXPECT_FALSE(map->driveby_along_x);
  EXPECT_EQ(map->driveby_lanes, (std::array{-3.0, 3.0}));
  EXPECT_EQ(map->buildings[0].height(), 6.0);
  EXPECT_EQ(map->solids[0].name, "Solid");
}

TEST(ParseMap, NamesTheFirstWrongPart) {
  const struct {
    const char *place, *value, *code;
  } cases[] = {
      {"/schema_version", "2", "schema"},
      {"/half", "[19.9, 30]", "half"},
      {"/half", "[30, 80.1]", "half"},
      {"/zones", R"([{"at": [0,0,0]}, {"at": [0,0,0]}])", "zones"},
      {"/zones/1", R"({"label": "B"})", "zones"},
      {"/rpg", "[[0,0,0],[0,0,0],[0,0,0]]", "rpg"},
      {"/rpg/0", "[0, 1000.5, 0]", "rpg"},
      {"/rpg/0", R"([0, "1", 0])", "rpg"},
      {"/rpg/0", "[0, 0, 0, 0]", "rpg"},
      {"/spawns/ffa", R"({"all": [[1, 2]]})", "spawns"},
      {"/spawns/turf/red", "[[1,0,0],[2,0,0],[3,0,0]]", "turf_spawns"},
      {"/buildings/0", R"({"rect": [0,0,10], "floors": 1})", "building"},
      // Without these the shells could not be built.
      {"/buildings/0/rect/2", R"("10")", "building"},
      {"/buildings/0/rect/3", "-8", "building"},
      {"/buildings/0/floors", "null", "building"},
      {"/buildings/0/doors", R"([["up", 0]])", "building"},
      {"/buildings/0/doors", R"([["south", 0.5]])", "building"},
      {"/solids/0/t", R"("ball")", "solid"},
      {"/solids/0/s", "[1, 0, 1]", "solid"},
      {"/solids/0", R"({"t": "ramp", "a": [1,0,1], "b": [1,3,1]})", "solid"},
      {"/driveby", R"({"axis": "y"})", "driveby"},
      {"/driveby", R"({"lanes": [-3, 3, 5]})", "driveby"},
      {"/driveby", R"({"lanes": [-3, 41]})", "driveby"},
  };
  for (const auto& c : cases)
    EXPECT_EQ(parse_map(changed(c.place, c.value), "yard").code(), c.code) << c.place << c.value;
  EXPECT_EQ(parse_map(Json(), "yard").code(), "schema");
}

TEST(ParseMap, DropsOnlyTheWrongShapesOfTheMinimap) {
  const auto map = parse_map(changed("/minimap_shapes", R"([{"rect": [0,0,1,1]}, 3, {"rect": [0,0,1]},
    {"rect": [0,0,2,2], "kind": "water"}])"),
                             "yard");
  ASSERT_TRUE(map);
  ASSERT_EQ(map->minimap_shapes.size(), 2u);
  EXPECT_EQ(map->minimap_shapes[0].kind, "building");
  EXPECT_EQ(map->minimap_shapes[1].kind, "water");
}

TEST(ParseMap, AmbienceIsTheBlocksUntilAMapNamesItsOwn) {
  EXPECT_EQ(parse_map(changed("/ambient", "{}"), "yard")->ambience.steam.size(), 4u);
  const auto map = parse_map(changed("/ambient", R"({"steam": [[1,2,3], [4,5], "here"]})"), "yard");
  ASSERT_TRUE(map);
  EXPECT_EQ(map->ambience.steam, std::vector{Vec3(1, 2, 3)});
  EXPECT_TRUE(map->ambience.moths.empty());
  EXPECT_EQ(map->ambience.flicker, "Neon_PAWN");
}

TEST(ParseMap, KeepsTheSponsorsBoardsThatAreWhole) {
  const auto map = parse_map(changed("/deco", R"([
    {"k": "brand", "brand": "bolt", "size": [3, 2], "at": [1, 2, 3], "yaw": 90},
    {"k": "brand", "brand": "bolt", "size": [3], "at": [1, 2, 3]},
    {"k": "brand", "brand": "bolt", "size": [3, 2]},
    {"k": "tree", "size": [3, 2], "at": [1, 2, 3]}, 7])"),
                             "yard");
  ASSERT_TRUE(map);
  ASSERT_EQ(map->brands.size(), 1u);
  EXPECT_EQ(map->brands[0].size, Vec2(3, 2));
  EXPECT_EQ(map->brands[0].yaw, 90.0);
}

TEST(MapData, MissingSpawnSetsComeFromTurf) {
  const auto map = parse_map(changed("/spawns/ffa", R"({"red": [[9, 0, 0]]})"), "yard");
  ASSERT_TRUE(map);
  const auto first = [&](const char* mode, const char* group) {
    return map->spawn_points(mode, group).front().x;
  };
  EXPECT_EQ(first("tdm", "blue"), 5.0);
  EXPECT_EQ(first("ffa", "blue"), 5.0);
  EXPECT_EQ(map->spawn_points("ffa", "all").size(), 5u);
  EXPECT_EQ(first("ffa", "all"), 9.0);
  EXPECT_TRUE(map->spawn_points("turf", "green").empty());
}

TEST(MapData, ZonesHaveNamesAndEdges) {
  const auto map = parse_map(smallest_map(), "yard");
  ASSERT_TRUE(map);
  EXPECT_EQ(map->zone_title(0), "A");
  EXPECT_EQ(map->zone_name(1), "Depot");
  EXPECT_EQ(map->zone_name(2), "Tower");
  EXPECT_EQ(map->zone_title(3), "");
  const struct {
    Vec3 at;
    bool inside;
  } cases[] = {{{9, 1, 0}, true},     {{9.01, 1, 0}, false}, {{5, 4.49, 0}, true}, {{5, 4.5, 0}, false},
               {{5, -1.49, 0}, true}, {{5, -1.5, 0}, false}, {{5, NAN, 0}, false}};
  for (const auto& c : cases) EXPECT_EQ(map->zone_contains(c.at, 1), c.inside) << c.at.x << " " << c.at.y;
  EXPECT_FALSE(map->zone_contains({0, 0, 0}, 3));
  EXPECT_FALSE(map->zone_contains({0, 0, 0}, -1));
}

TEST(ParseHeavy, SkipsWrongEntriesAndKeepsWhatTheWireTakes) {
  const HeavySpots spots = parse_heavy(*parse_json(R"({"schema_version": 1,
    "mounted_mg": [{"at": [1,0,0], "yaw": 90}, {"at": [1,0], "yaw": 0}, {"at": [1,0,0]}], "belt_mg": 3,
    "armor": [[1,0,0], [1,0,"0"]]})"),
                                       "yard");
  ASSERT_EQ(spots.mounted_mg.size(), 1u);
  EXPECT_DOUBLE_EQ(spots.mounted_mg[0].yaw, PI / 2);
  EXPECT_TRUE(spots.belt_mg.empty());
  EXPECT_EQ(spots.armor.size(), 1u);
  EXPECT_TRUE(parse_heavy(*parse_json(R"({"schema_version": 2, "armor": [[1,0,0]]})"), "yard").armor.empty());

  Json many{{"schema_version", 1}, {"armor", Json::array()}};
  for (int i = 0; i < 17; ++i) many["armor"].push_back({i, 0, 0});
  const LogCapture log;
  EXPECT_EQ(parse_heavy(many, "yard").armor.size(), 16u);
  EXPECT_EQ(log.errors().size(), 1u);
}

TEST(ParsePowerups, FourSpotsOfThisMapOrNone) {
  const Json file =
      *parse_json(R"({"schema_version": 1, "map": "yard", "spots": [{"kind": "shoes", "at": [1,0,0]},
    {"kind": "dual", "at": [2,0,0]}, {"kind": "shoes", "at": [3,0,0]}, {"kind": "dual", "at": [4,0,0]}]})");
  const auto spots = parse_powerups(file, "yard");
  ASSERT_EQ(spots.size(), 4u);
  EXPECT_EQ(spots[1].kind, Powerup::dual);
  EXPECT_TRUE(parse_powerups(file, "block").empty());
  Json wrong = file;
  wrong["spots"][2]["kind"] = "wings";
  EXPECT_TRUE(parse_powerups(wrong, "yard").empty());
  wrong = file;
  wrong["spots"].erase(3);
  EXPECT_TRUE(parse_powerups(wrong, "yard").empty());
}

TEST(ParseEnvironment, RefusesWhatCannotBeBuilt) {
  const auto parse = [](const char* text) { return parse_environment(*parse_json(text)); };
  const auto environment = parse(R"({"barrels": [[1,0,0]], "routes": [[[0,0,-9],[0,0,9]]]})");
  ASSERT_TRUE(environment);
  EXPECT_EQ(environment->barrels.size(), 1u);
  EXPECT_EQ(environment->routes[0].b.z, 9.0);
  for (const char* wrong :
       {"[]", R"({"barrels": []})", R"({"barrels": [[1,0]], "routes": []})",
        R"({"barrels": [], "routes": [[[0,0,0]]]})", R"({"barrels": [], "routes": [[[0,0,0],[0,0,0]]]})"})
    EXPECT_FALSE(parse(wrong)) << wrong;
}

}  // namespace
}  // namespace zrv
