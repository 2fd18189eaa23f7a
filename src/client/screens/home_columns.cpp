#include "client/screens/home_columns.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "client/menu/ui_theme.h"
#include "engine/text/fonts.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr float GAP = 24.0f;
constexpr float LOW_TITLE = 56.0f;

// The widest part of a text between two such signs, in a font of size 1.
float widest_part(const Fonts& fonts, std::string_view text, char between) {
  constexpr float MEASURED = 100.0f;
  float widest = 0.0f;
  for (std::size_t from = 0; from < text.size();) {
    const std::size_t end = std::min(text.find(between, from), text.size());
    widest = std::max(
        widest, fonts.width(Font{.face = Face::display, .size = MEASURED}, text.substr(from, end - from)));
    from = end + 1;
  }
  return widest / MEASURED;
}

struct Parts {
  Control& content;
  Grid& grid;
  Control& overview;
  Control& actions;
  Label& title;
  HomeStyle style;
};

// The title is as large as its column takes it; on low screens one line has to do.
Font title_font(const Parts& parts, const Vec2f& safe, int columns) {
  constexpr float OF_WIDTH = 0.3f, MOST = 190.0f, LINE = 0.87f, MARGINS = 64.0f;
  const Label& title = parts.title;
  const float of_height = parts.style.title_height, scale = title.text_scale();
  const float room =
      (std::min(safe.x - MARGINS, ZrvUiTheme::MENU_WIDTH_CAP) - GAP) / static_cast<float>(columns);
  float size = LOW_TITLE;
  if (!ZrvUiTheme::compact(safe))
    size = std::min(MOST, columns == 2 ? of_height * safe.y / (scale * scale)
                                       : std::min(OF_WIDTH, 1.6f * of_height) * safe.x);
  const Fonts& fonts = title.ui()->fonts();
  size = std::min(size, room / widest_part(fonts, title.text(), parts.style.title_lines == 1 ? '\n' : ' '));
  const auto fits = [&] {
    return fonts.lines({.face = Face::display, .size = size * scale}, title.text(), room, Wrap::words)
               .size() <= 2;
  };
  while (size > LOW_TITLE && !fits()) size *= 0.95f;
  return {.face = Face::display, .size = std::floor(size), .line = std::round(size * LINE)};
}

void reorder_home_columns(const Parts& parts) {
  const Vec2f safe = parts.grid.ui()->safe_area().size;
  const int columns = ZrvUiTheme::menu_columns(safe);
  parts.grid.set_columns(columns);
  parts.actions.move_to_index(columns == 1 && !parts.style.overview_first ? 0 : 1);
  const bool beside = columns == 2;
  parts.title.move_to(beside ? parts.overview : parts.content);
  parts.title.move_to_index(beside ? 0 : 1);  // below the brand
  parts.title.set_font(title_font(parts, safe, columns));
}

// What there is to do lies at the lower edge, below the people in the street, unless it would be out of sight
// there.
void settle_actions(const Parts& parts) {
  const auto* scroll = parts.content.above<Scroll>();
  const bool fits = static_cast<float>(scroll->content_length()) <= scroll->size().y;
  parts.actions.set_align(Align::fill, fits ? Align::end : Align::start);
}

}  // namespace

HomeColumns home_columns(ScreenFrame& frame, Box& content, const HomeStyle& style) {
  frame.show_street();
  auto& grid = content.add<Grid>("HomeColumns", 2);
  grid.set_gap(Look::h_separation, GAP);
  grid.set_gap(Look::v_separation, GAP);
  grid.expand_y();
  auto& overview = grid.add<VBox>("Overview");
  auto& actions = grid.add<VBox>("Actions");
  overview.expand_x();
  overview.expand_y();
  actions.expand_x();
  frame.description().move_to(overview);
  const Parts parts{content, grid, overview, actions, frame.title(), style};
  grid.hear(frame.laid_out, [parts] { reorder_home_columns(parts); });
  grid.hear(grid.resized, [parts] { settle_actions(parts); });
  reorder_home_columns(parts);
  return {overview, actions};
}

Button& make_poster_button(Button& button) {
  constexpr Font TEXT{.face = Face::display, .size = 40.0f, .line = 44.0f};
  constexpr float HEIGHT = 92.0f;
  button.apply_text(TEXT);
  button.track_touch_target({0.0f, HEIGHT});
  return button;
}

}  // namespace zrv
