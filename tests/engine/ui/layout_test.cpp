#include <gmock/gmock.h>

#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "engine/ui/pictures.h"
#include "engine/ui/scroll.h"
#include "tests/engine/ui/screen.h"

namespace zrv {
namespace {

using testing::ElementsAre;

std::vector<Rect> places(const Control& parent) {
  std::vector<Rect> places;
  for (const Control* child : parent.controls()) places.push_back(child->rect());
  return places;
}

MATCHER_P4(IsRect, x, y, w, h, "") {
  return arg ==
         Rect{{static_cast<float>(x), static_cast<float>(y)}, {static_cast<float>(w), static_cast<float>(h)}};
}

TEST(ShareRoom, GivesMinimumsFirstAndTheRestByShare) {
  struct Case {
    const char* name;
    std::vector<RoomShare> all;
    float room;
    std::vector<float> sizes;
  };
  const Case cases[] = {
      {"by ratio", {{0, 0.8f}, {0, 1}}, 180, {80, 100}},
      {"what keeps its size comes off first", {{50, 0}, {10, 1}, {10, 1}}, 150, {50, 50, 50}},
      {"a minimum above its share stays, the others share again",
       {{80, 1}, {0, 1}, {0, 1}},
       120,
       {80, 20, 20}},
      {"and again", {{60, 1}, {45, 1}, {0, 1}}, 120, {60, 45, 15}},
      {"too little room", {{60, 1}, {50, 0}, {40, 1}}, 100, {60, 50, 40}},
  };
  for (const Case& one : cases) {
    SCOPED_TRACE(one.name);
    std::vector<RoomShare> all = one.all;
    share_room(all, one.room);
    for (std::size_t i = 0; i < all.size(); ++i) EXPECT_FLOAT_EQ(all[i].size, one.sizes[i]) << i;
  }
}

TEST(Layout, PlacesARowByMinimumsSharesAndAlignment) {
  Screen screen;
  auto& row = screen.ui.add<HBox>();
  row.set_gap(Look::separation, 10);
  row.set_rect({{20, 30}, {400, 50}});
  add_block(row, {40, 20}).set_align(Align::fill, Align::centre);
  add_block(row, {40, 20}).hide();
  add_block(row, {40, 20}).expand_x();
  add_block(row, {40, 20}).set_align(Align::fill, Align::end);
  screen.ui.layout();
  EXPECT_THAT(places(row), ElementsAre(IsRect(0, 15, 40, 20), testing::_, IsRect(50, 0, 300, 50),
                                       IsRect(360, 30, 40, 20)));
  EXPECT_EQ(row.min_size(), Vec2f(140, 20));

  row.controls()[2]->expand_x(0);
  row.set_pack(Align::end);
  row.controls()[1]->show();
  screen.ui.layout();
  EXPECT_EQ(row.controls()[0]->rect().left(), 400 - 4 * 40 - 3 * 10);
}

// Heights below depend on widths above: the column must know them before it is placed.
TEST(Layout, MakesRoomForWhatWrapsInsideOfARow) {
  Screen screen;
  auto& column = screen.ui.add<VBox>();
  column.set_gap(Look::separation, 0);
  column.set_rect({{0, 0}, {200, 10}});
  auto& row = column.add<HBox>();
  row.set_gap(Look::separation, 0);
  add_block(row, {100, 10});
  auto& dough = row.add<Dough>("Dough", 20.0f, 4000.0f);
  dough.expand_x();
  add_block(column, {10, 7});
  screen.ui.layout();
  EXPECT_THAT(dough.rect(), IsRect(100, 0, 100, 40));
  EXPECT_THAT(places(column), ElementsAre(IsRect(0, 0, 200, 40), IsRect(0, 40, 200, 7)));
  EXPECT_EQ(column.size().y, 47) << "no size is below the minimum";

  dough.set_area(1000);
  EXPECT_EQ(column.min_size().y, 17) << "measured at once";
  screen.ui.layout();
  EXPECT_EQ(column.size().y, 17) << "back to what it needs";
}

TEST(Layout, PlacesAGridAndAFlow) {
  Screen screen;
  auto& grid = screen.ui.add<Grid>("Grid", 2);
  grid.set_gap(Look::h_separation, 10);
  grid.set_gap(Look::v_separation, 5);
  grid.set_rect({{0, 0}, {200, 0}});
  add_block(grid, {30, 10});
  add_block(grid, {50, 20}).expand_x();
  add_block(grid, {60, 10});
  screen.ui.layout();
  EXPECT_THAT(places(grid), ElementsAre(IsRect(0, 0, 60, 20), IsRect(70, 0, 130, 20), IsRect(0, 25, 60, 10)));
  grid.set_columns(1);
  EXPECT_EQ(grid.min_size(), Vec2f(60, 50));

  auto& flow = screen.ui.add<Flow>();
  flow.set_gap(Look::h_separation, 8);
  flow.set_gap(Look::v_separation, 8);
  flow.set_rect({{0, 0}, {100, 0}});
  for (const float height : {20.0f, 30.0f, 10.0f}) add_block(flow, {46, height});
  screen.ui.layout();
  EXPECT_THAT(places(flow), ElementsAre(IsRect(0, 0, 46, 20), IsRect(54, 0, 46, 30), IsRect(0, 38, 46, 10)));
  EXPECT_EQ(flow.size().y, 48);
  flow.controls()[2]->expand_x();
  screen.ui.layout();
  EXPECT_EQ(flow.controls()[2]->size().x, 100) << "the rest of its line";
}

TEST(Layout, KeepsAnchoredControlsAtTheirPlaceInTheParent) {
  Screen screen;
  add_block(screen.ui, {0, 0}).fill_parent({24, 16, 24, 16});
  add_block(screen.ui, {0, 40}).fill_bottom({10, 0, 10, 5});
  add_block(screen.ui, {100, 50}).centre_in_parent();
  screen.ui.show_on({.pixels = {1000, 500}}, 2.0f);
  screen.ui.layout();
  EXPECT_THAT(places(screen.ui),
              ElementsAre(IsRect(24, 16, 452, 218), IsRect(10, 205, 480, 40), IsRect(200, 100, 100, 50)));
}

// As a HUD does that puts one panel below another, every time that a text has changed.
TEST(Layout, AnswersTheSizeThatTheContentsNeedNow) {
  Screen screen;
  auto& panel = screen.ui.add<Panel>();
  panel.set_styles(StyleBox{});
  auto& dough = panel.add<Dough>("Dough", 100.0f, 1000.0f);
  const auto height_at_once = [&] {
    panel.set_rect({{10, 10}, {100, 0}});
    return panel.size().y;
  };
  EXPECT_EQ(height_at_once(), 10);
  screen.ui.layout();
  dough.set_area(5000);
  EXPECT_EQ(height_at_once(), 50);
  panel.hide();
  dough.set_area(7000);
  screen.ui.layout();
  EXPECT_EQ(height_at_once(), 70) << "also when the layout has passed it over";
  panel.show();
  screen.ui.layout();
  EXPECT_EQ(dough.size().y, 70);
  dough.set_rect({{5, 5}, {100, 0}});
  screen.ui.layout();
  EXPECT_THAT(dough.rect(), IsRect(0, 0, 100, 70));
}

TEST(Layout, TellsNewSizesOnceAndAfterAllIsPlaced) {
  Screen screen;
  auto& column = screen.ui.add<VBox>();
  column.fill_parent();
  auto& dough = column.add<Dough>("Dough", 10.0f, 8000.0f);
  add_block(column, {10, 10}).expand_y();
  screen.ui.layout();
  std::vector<float> sizes, minimums;
  const Connection size = dough.resized.connect([&] { sizes.push_back(dough.size().y); });
  const Connection least = dough.min_size_changed.connect([&] { minimums.push_back(dough.min_size().y); });
  dough.set_area(16000);
  dough.set_area(24000);
  screen.ui.layout();
  screen.ui.layout();
  EXPECT_THAT(sizes, ElementsAre(30));
  EXPECT_THAT(minimums, ElementsAre(30));
  dough.set_area(24001);
  dough.set_area(24000);
  screen.ui.layout();
  EXPECT_EQ(sizes.size(), 1u) << "nothing is different";
}

// A screen that answers its size with other columns is right in the same frame.
TEST(Layout, FollowsChangesMadeByItsOwnSignals) {
  Screen screen;
  auto& grid = screen.ui.add<Grid>("Grid", 2);
  grid.fill_parent();
  for (int i = 0; i < 2; ++i) add_block(grid, {100, 10}).expand_x();
  screen.ui.layout();
  const Connection resized = grid.resized.connect([&] { grid.set_columns(grid.size().x < 300 ? 1 : 2); });
  screen.ui.show_on({.pixels = {250, 600}}, 1.0f);
  screen.ui.layout();
  EXPECT_EQ(grid.controls()[1]->rect().left(), 0);
}

// As a HUD does that makes room for a panel whose text has changed.
TEST(Layout, SettlesWhatIsPutOffByItsOwnSignalsInTheSameFrame) {
  Screen screen;
  auto& panel = screen.ui.add<Dough>("Dough", 10.0f, 8000.0f);
  panel.set_rect({{0, 0}, {100, 0}});
  auto& below = add_block(screen.ui, {10, 10});
  const Connection size = panel.min_size_changed.connect(
      [&] { panel.call_later([&] { below.set_position({0, panel.rect().bottom()}); }); });
  screen.ui.layout();
  panel.set_area(16000);
  screen.ui.layout();
  EXPECT_EQ(below.rect().top(), 160);
}

TEST(Scroll, ClampsItsOffsetAndShowsWhatIsAskedFor) {
  Screen screen;
  auto& scroll = screen.ui.add<Scroll>();
  scroll.set_rect({{0, 0}, {112, 100}});
  auto& column = scroll.add<VBox>();
  column.set_gap(Look::separation, 0);
  for (int i = 0; i < 10; ++i) add_block(column, {20, 50});
  screen.ui.layout();
  EXPECT_EQ(scroll.content_length(), 500);
  EXPECT_EQ(column.size().x, 100) << "beside the bar";
  scroll.set_offset(4000);
  EXPECT_EQ(scroll.offset(), 400);
  scroll.set_offset(-5);
  EXPECT_EQ(scroll.offset(), 0);

  scroll.scroll_to(*column.controls()[4]);
  screen.ui.layout();
  EXPECT_EQ(scroll.offset(), 150) << "as little as needed";
  EXPECT_EQ(column.controls()[4]->screen_rect().bottom(), 100);
  column.controls()[1]->set_min_size({20, 90});
  screen.ui.layout();
  EXPECT_EQ(column.controls()[4]->screen_rect().bottom(), 100) << "also when what is above it grows";
  column.controls()[1]->set_min_size({20, 50});
  scroll.hold_at(*column.controls()[4], 30);
  screen.ui.layout();
  EXPECT_EQ(column.controls()[4]->screen_rect().top(), 30);
  column.controls()[1]->set_min_size({20, 90});
  screen.ui.layout();
  EXPECT_EQ(column.controls()[4]->screen_rect().top(), 30);
  column.controls()[1]->set_min_size({20, 50});
  scroll.scroll_to(*column.controls()[0]);
  screen.ui.layout();
  EXPECT_EQ(scroll.offset(), 0);

  scroll.set_offset(400);
  while (column.controls().size() > 3) column.controls().back()->free_now();
  screen.ui.layout();
  EXPECT_EQ(scroll.offset(), 50) << "never past the end of what is left";
}

TEST(Button, KeepsItsTextOffTheMarkBeforeIt) {
  Screen screen;
  auto& button = screen.ui.add<Button>("Price", "Briefcase 1200 gold");
  const float width = button.min_width(), height = button.min_height(width);
  button.set_lead(26);
  EXPECT_EQ(button.min_width(), width + 26);
  button.set_wrap(Wrap::words);
  EXPECT_GT(button.min_height(width), height) << "there it needs another line";
}

TEST(Button, WrapsOnlyWhereItMustAndNeverInsideAWord) {
  Screen screen;
  auto& flow = screen.ui.add<Flow>();
  auto& button = flow.add<Button>("Magazine", "Extended rifle magazine");
  const float line = button.min_width(), height = button.min_height(line);
  button.set_wrap(Wrap::words);
  const float longest = screen.ui.add<Button>("Word", "magazine").min_width();
  EXPECT_EQ(button.min_width(), longest);
  for (const float room : {line + 100.0f, line - 20.0f}) {
    flow.set_rect({{0, 0}, {room, 0}});
    screen.ui.layout();
    EXPECT_EQ(button.size().x, std::min(room, line));
    EXPECT_EQ(button.size().y > height, room < line);
  }
}

TEST(Scroll, KeepsItsContentWhereItWantsToStand) {
  Screen screen;
  auto& scroll = screen.ui.add<Scroll>();
  scroll.set_rect({{0, 0}, {112, 100}});
  auto& form = add_block(scroll, {40, 20});
  form.set_align(Align::centre, Align::centre);
  screen.ui.layout();
  EXPECT_THAT(form.rect(), IsRect(36, 40, 40, 20));
  form.set_min_size({40, 300});
  screen.ui.layout();
  scroll.set_offset(50);
  EXPECT_THAT(form.rect(), IsRect(30, -50, 40, 300));
}

// From a small window to the full screen the canvas keeps its units, but not its pixels.
TEST(View3D, IsAsSharpAsTheWindow) {
  Screen screen;
  auto& view = screen.ui.add<View3D>();
  view.fill_parent();
  for (const int height : {720, 1440}) {
    screen.ui.show_on({.pixels = {height * 2, height}});
    screen.ui.layout();
    EXPECT_EQ(view.size(), Vec2f(1440, 720));
    EXPECT_EQ(view.stage().picture()->height(), height);
  }
}

TEST(RichLine, BreaksBetweenWordsAndInsideOfOnesThatAreTooLong) {
  Screen screen;
  auto& line = screen.ui.add<RichLine>("Feed");
  const float height = screen.ui.fonts().line_height(line.font());
  const auto width = [&](const char* text) { return screen.ui.fonts().width(line.font(), text) + 1.0f; };
  line.set_runs({{"one tw", {}}, {"o three", {}}});
  EXPECT_EQ(line.min_height(width("one two three")), height);
  EXPECT_EQ(line.min_height(width("one two")), 2 * height) << "a word of two runs stays together";
  EXPECT_EQ(line.min_height(width("one tw")), 3 * height);
  line.set_runs({{"mmmmmmmmmm", {}}});
  EXPECT_EQ(line.min_height(width("mmmm")), 3 * height);
}

TEST(Theme, IsAskedFromTheControlOutwards) {
  Screen screen;
  auto outer = std::make_shared<Theme>(), inner = std::make_shared<Theme>();
  const Color red = Color::hex(0xff0000), green = Color::hex(0x00ff00), blue = Color::hex(0x0000ff);
  outer->change("Button").text[Look::normal] = red;
  inner->change("Loud").text[Look::normal] = green;
  auto& outside = screen.ui.add<Control>();
  auto& inside = outside.add<Control>();
  auto& button = inside.add<Button>();
  EXPECT_EQ(button.text_color(), Color::hex(0xf2f4f7)) << "the standard look";
  outside.set_theme(outer);
  inside.set_theme(inner);
  EXPECT_EQ(button.text_color(), red);
  button.set_variation("Loud");
  EXPECT_EQ(button.text_color(), green);
  button.set_text_color(blue);
  EXPECT_EQ(button.text_color(), blue);
  EXPECT_EQ(button.text_color(Look::hover), blue);
  EXPECT_EQ(button.text_color(Look::disabled), Color::hex(0xb7c0cc)) << "it must not look alive";
  button.set_text_color(std::nullopt);
  EXPECT_EQ(button.text_color(), green);
}

TEST(Theme, ChangedInPlaceReachesTheLayout) {
  Screen screen;
  auto theme = std::make_shared<Theme>(Theme::standard());
  auto& column = screen.ui.add<VBox>();
  column.set_theme(theme);
  for (int i = 0; i < 2; ++i) add_block(column, {10, 10});
  screen.ui.layout();
  EXPECT_EQ(column.controls()[1]->rect().top(), 26);
  theme->change("VBox").gap[Look::separation] = 30.0f;
  screen.ui.layout();
  EXPECT_EQ(column.controls()[1]->rect().top(), 40);
}

TEST(Theme, TextsFollowTheNearestTextScale) {
  Screen screen;
  auto& label = screen.ui.add<Control>("Small print").add<Label>("Body", "Text", TextTier::body);
  auto& title = screen.ui.add<Label>("Title", "Text", TextTier::title);
  const auto font = [](const Label& of) { return Vec2f(of.font().size, of.font().line); };
  EXPECT_EQ(font(label), Vec2f(18, 26));
  screen.ui.set_theme(std::make_shared<Theme>(Theme::standard(1.25f)));
  screen.ui.layout();
  EXPECT_EQ(font(label), Vec2f(23, 33)) << "halves are rounded up";
  EXPECT_EQ(label.size().y, 33);
  label.parent_control()->set_theme(std::make_shared<Theme>());
  EXPECT_EQ(label.text_scale(), 1.25f) << "a theme that says nothing of it";
  label.parent_control()->set_theme(std::make_shared<Theme>(Theme::standard(1.5f)));
  EXPECT_EQ(font(label), Vec2f(27, 39));
  EXPECT_EQ(font(title), Vec2f(40, 50));
  title.set_font(Font{.size = 10.0f});
  EXPECT_EQ(title.font().size, 10) << "a font of its own wins";
}

TEST(Touch, TargetsAndGapsAreNeverTooSmallForFingers) {
  Screen screen;
  auto& row = screen.ui.add<HBox>();
  auto& slider = row.add<Control>("Slider");
  auto& toggle = row.add<Control>("Toggle");
  slider.track_touch_target({240, 0});
  toggle.track_touch_target();
  row.track_touch_gap(Look::separation, 12);
  const struct {
    float dpi, pixels_a_unit, finger, gap;
  } cases[] = {{160, 1, 48, 12},           {480, 1, 144, 24},  {480, 2, 72, 12},   {96, 1.5f, 32, 12},
               {403, 403 / 160.f, 48, 12}, {96, 0.5f, 96, 16}, {0, 0.05f, 480, 80}};
  for (const auto& c : cases) {
    screen.ui.show_on({.pixels = {1000, 1000}, .dpi = c.dpi}, c.pixels_a_unit);
    screen.ui.layout();
    EXPECT_EQ(slider.size(), Vec2f(std::max(240.0f, c.finger), c.finger)) << c.dpi;
    EXPECT_EQ(toggle.size(), Vec2f(c.finger)) << c.dpi;
    EXPECT_EQ(toggle.rect().left() - slider.rect().right(), c.gap) << c.dpi;
  }
}

}  // namespace
}  // namespace zrv
