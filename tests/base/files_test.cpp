/*
 * Writes, reads, lists and removes real files below a temporary folder and checks what is left on
 * disk after success and after failure. Files creates missing folders itself, both its root and
 * those inside a name. Names are relative to that root, and a failed write must leave the earlier
 * content readable.
 */
#include "base/files.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <stdlib.h>
#include <sys/stat.h>

#include "tests/base/temporary_folder.h"

namespace zrv {
namespace {

using testing::ElementsAre;

TEST(Files, ReplacesWholeContentsAndLeavesNothingElseBehind) {
  const TemporaryFolder folder;
  Files files(folder.path() / "new" / "data");
  const std::string bytes("a\0b\n", 4);

  EXPECT_EQ(files.read("x"), std::nullopt);
  ASSERT_TRUE(files.write("x", "a longer text than the next"));
  ASSERT_TRUE(files.write("x", bytes));
  ASSERT_TRUE(files.write("sub/y", ""));

  EXPECT_EQ(files.read("x"), bytes);
  EXPECT_EQ(files.read("x", 4), bytes);
  // The second argument limits the size in bytes: four bytes fit a limit of 4, while 3 gives
  // nullopt, not a cut text.
  EXPECT_EQ(files.read("x", 3), std::nullopt);
  EXPECT_EQ(files.read("sub/y"), "");
  EXPECT_THAT(files.list(), ElementsAre("x"));
  EXPECT_THAT(files.list("sub"), ElementsAre("y"));
  EXPECT_THAT(files.list("missing"), ElementsAre());
  EXPECT_TRUE(files.remove("x"));
  // Removing a name that is already gone counts as success.
  EXPECT_TRUE(files.remove("x"));
  EXPECT_FALSE(files.exists("x"));
}

TEST(Files, KeepTheOldContentWhenTheNewCannotBeWritten) {
  const TemporaryFolder folder;
  Files files(folder.path());
  ASSERT_TRUE(files.write("taken/inside", "kept"));
  EXPECT_FALSE(files.write("taken", "a folder can't become a file"));
  EXPECT_FALSE(files.write("taken/inside/deeper", "nor a file a folder"));
  EXPECT_EQ(files.read("taken/inside"), "kept");
  // Folders are not listed, so an empty list also shows that the failed writes left no stray file
  // in the root.
  EXPECT_THAT(files.list(), ElementsAre());
}

TEST(Files, AreClosedToOtherUsers) {
  const TemporaryFolder folder;
  Files files(folder.path() / "data");
  ASSERT_TRUE(files.write("session", "secret"));
  // The empty name stands for the root folder, so folder and file alike must have no bits for
  // group and others.
  for (const char* name : {"", "session"}) {
    struct stat status{};
    ASSERT_EQ(::stat(files.path(name).c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 077, 0u) << name;
  }
}

}  // namespace
}  // namespace zrv
