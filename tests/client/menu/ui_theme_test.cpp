#include "client/menu/ui_theme.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

TEST(ZrvUiTheme, TwoColumnsNeedWidthAndHeight) {
  EXPECT_EQ(ZrvUiTheme::menu_columns({960, 600}), 2);
  EXPECT_EQ(ZrvUiTheme::menu_columns({959, 800}), 1);
  EXPECT_EQ(ZrvUiTheme::menu_columns({1200, 599}), 1);
}

}  // namespace
}  // namespace zrv
