/*
 * Builds two resource folders on disk, with a missing one between them, and looks names up through
 * Resources. The first folder that has a name wins, and some names are also answered by a file
 * with another extension. Names that lead out of the folders find nothing, in lookups and in
 * listings.
 */
#include "base/resources.h"

#include <gtest/gtest.h>

#include "base/files.h"
#include "base/json.h"
#include "tests/base/temporary_folder.h"

namespace zrv {
namespace {

class ResourcesTest : public testing::Test {
 protected:
  void SetUp() override {
    // Lies next to the resource folders, so a single step up from either would reach it.
    write_file(folder_.path() / "secret.json", "{}");
    write_file(folder_.path() / "a/Content/x.json", R"({"from":"a"})");
    write_file(folder_.path() / "b/Content/x.json", R"({"from":"b"})");
    write_file(folder_.path() / "b/Content/broken.json", "{");
    write_file(folder_.path() / "b/Art/Map.glb", "glTF");
  }

  TemporaryFolder folder_;
  // Needs folder_ to be made first, hence the order of the two members.
  Resources resources_{{folder_.path() / "a", folder_.path() / "missing", folder_.path() / "b"}};
};

TEST_F(ResourcesTest, SearchesTheFoldersInOrder) {
  EXPECT_EQ(resources_.read("Content/x.json"), R"({"from":"a"})");
  EXPECT_EQ(resources_.read("Content/broken.json"), "{");
  EXPECT_EQ(resources_.read_json("Content/x.json"), Json({{"from", "a"}}));
  // A file that can't be parsed gives the same answer as an absent one, although read() returns
  // its text.
  EXPECT_EQ(resources_.read_json("Content/broken.json"), std::nullopt);
  EXPECT_EQ(resources_.read_json("Content/absent.json"), std::nullopt);
}

TEST_F(ResourcesTest, ModelsAreFoundByTheNamesOfTheirSources) {
  // Only Map.glb exists; the other model extensions lead to it, while .png does not.
  for (const char* name : {"Art/Map.glb", "Art/Map.fbx", "Art/Map.scn", "Art/Map.gltf"}) {
    EXPECT_TRUE(resources_.exists(name)) << name;
    EXPECT_EQ(resources_.read(name), "glTF") << name;
  }
  EXPECT_FALSE(resources_.exists("Art/Map.png"));
}

TEST_F(ResourcesTest, PicturesMayHaveASmallerForm) {
  write_file(folder_.path() / "a/Art/wall.webp", "small");
  write_file(folder_.path() / "a/Art/sign.png", "exact");
  EXPECT_EQ(resources_.read("Art/wall.jpg"), "small");
  EXPECT_EQ(resources_.read("Art/sign.png"), "exact");
  // A .webp may answer for another picture name, but a .png does not answer for a .jpg.
  EXPECT_FALSE(resources_.exists("Art/sign.jpg"));
}

TEST_F(ResourcesTest, ListsWhatLiesInAFolderOnce) {
  write_file(folder_.path() / "a/Content/Maps/y.json", "{}");
  // x.json lies in both folders and is listed once. The names are sorted, include subfolders and
  // can be passed to read() as they are.
  EXPECT_EQ(resources_.list("Content"),
            (std::vector<std::string>{"Content/Maps/y.json", "Content/broken.json", "Content/x.json"}));
  EXPECT_TRUE(resources_.list("Missing").empty());
  EXPECT_TRUE(resources_.list("../").empty());
}

TEST_F(ResourcesTest, NothingOutsideTheFoldersIsReached) {
  const std::string absolute = folder_.path() / "secret.json";
  // The second name goes down one folder and up two, so looking at its beginning alone would miss
  // it. The last two name folders, which don't count as resources.
  for (const std::string& name : {std::string("../secret.json"), std::string("Content/../../secret.json"),
                                  absolute, std::string("Content"), std::string()}) {
    EXPECT_FALSE(resources_.exists(name)) << name;
  }
}

}  // namespace
}  // namespace zrv
