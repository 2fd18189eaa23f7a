#include "client/screens/home_columns.h"

#include "client/menu/ui_theme.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr float GAP = 24.0f;

void reorder_home_columns(Grid& grid, Control& actions) {
  const int columns = ZrvUiTheme::menu_columns(grid.ui()->safe_area().size);
  grid.set_columns(columns);
  actions.move_to_index(columns - 1);
}

}  // namespace

HomeColumns home_columns(ScreenFrame& frame, Box& content) {
  auto& grid = content.add<Grid>("HomeColumns", 2);
  grid.set_gap(Look::h_separation, GAP);
  grid.set_gap(Look::v_separation, GAP);
  auto& overview = grid.add<VBox>("Overview");
  auto& actions = grid.add<VBox>("Actions");
  overview.expand_x();
  actions.expand_x();
  content.find<Label>("ScreenDescription")->move_to(overview);
  grid.hear(frame.laid_out, [&] { reorder_home_columns(grid, actions); });
  reorder_home_columns(grid, actions);
  return {overview, actions};
}

}  // namespace zrv
