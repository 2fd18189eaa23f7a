#include "sim/map/maps.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/resources.h"
#include "tests/base/temporary_folder.h"

namespace zrv {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr const char* SMALLEST = R"({"schema_version": 1, "id": "ID", "title": "Small", "half": [20, 20],
  "zones": [{"at": [0,0,0]}, {"at": [0,0,0]}, {"at": [0,0,0]}], "rpg": [[0,0,0],[0,0,0]],
  "spawns": {"turf": {"red": [[1,0,0],[1,0,0],[1,0,0],[1,0,0]], "blue": [[1,0,0],[1,0,0],[1,0,0],[1,0,0]]}}})";
constexpr const char* ROUTES = R"({"schema_version": 1, "nodes": [{"id": 0, "position": [0,0,0]},
  {"id": 1, "position": [1,0,0]}, {"id": 2, "position": [2,0,0]}], "edges": [[0,1],[1,2]]})";

struct Maps : testing::Test {
  TemporaryFolder folder;
  Resources resources{{folder.path()}};
  LogCapture log;

  void write(const std::string& name, std::string_view text) {
    ASSERT_TRUE(write_file(folder.path() / "Content/Maps" / name, text));
  }
  void write_map(const std::string& name, const std::string& id) {
    std::string text = SMALLEST;
    write(name, text.replace(text.find("ID"), 2, id));
  }
};

TEST_F(Maps, WithoutARegistryThereIsTheDefaultOnly) {
  for (const char* registry : {"", "[]", R"({"maps": 3})"}) {
    if (*registry) write("maps.json", registry);
    EXPECT_THAT(ZrvMaps(resources).ids(), ElementsAre("block")) << registry;
  }
}

TEST_F(Maps, OnlyRegisteredMapsCount) {
  write("maps.json", R"({"maps": ["yard", "block"]})");
  write_map("block.json", "block");
  write_map("mall.json", "mall");
  const ZrvMaps maps(resources);
  EXPECT_THAT(maps.ids(), ElementsAre("yard", "block"));
  EXPECT_EQ(maps.load_map("mall"), nullptr);
  EXPECT_THAT(log.errors(), IsEmpty());
  EXPECT_TRUE(maps.valid(Json("yard")));
  EXPECT_FALSE(maps.valid(Json(3)));
  EXPECT_EQ(maps.resolve("mall"), "block");
  EXPECT_EQ(maps.normalize_map("mall"), "mall");
  EXPECT_EQ(maps.normalize_map("moon"), "block");
  EXPECT_EQ(maps.display_name("mall"), "Small");
}

TEST_F(Maps, RefusedFilesAreLoggedAndReadAgain) {
  write_map("block.json", "yard");
  const ZrvMaps maps(resources);
  EXPECT_EQ(maps.load_map("block"), nullptr);
  write("block.json", "{");
  EXPECT_EQ(maps.display_name("block"), "The Block");
  EXPECT_THAT(log.errors(), ElementsAre("Invalid map data block: ", "Invalid map data block: schema"));

  write_map("block.json", "block");
  const ZrvMapData* map = maps.load_map("block");
  ASSERT_NE(map, nullptr);
  EXPECT_EQ(maps.load_map("block"), map);
}

TEST_F(Maps, TellsWhichCompanionFilesAreWrong) {
  write_map("block.json", "block");
  write("block.environment.json", "{}");
  const ZrvMapData* map = ZrvMaps(resources).load_map("block");
  ASSERT_NE(map, nullptr);
  EXPECT_THAT(log.errors(),
              ElementsAre("Invalid authored bot route graph", "Invalid cover graph for block: missing",
                          "Invalid environment file for block"));
}

TEST_F(Maps, OnlinePlayNeedsFourBarrels) {
  write_map("block.json", "block");
  write("block.nav.json", ROUTES);
  for (const int barrels : {3, 4, 5}) {
    Json file{{"barrels", Json::array()}, {"routes", Json::array()}};
    for (int i = 0; i < barrels; ++i) file["barrels"].push_back({i, 0, 0});
    write("block.environment.json", to_text(file));
    const ZrvMaps maps(resources);
    const ZrvMapData* map = maps.load_map("block");
    ASSERT_NE(map, nullptr);
    EXPECT_EQ(map->playable_online(), barrels == 4);
    EXPECT_FALSE(map->routes.empty());
  }
}

}  // namespace
}  // namespace zrv
