#include "client/hud/kill_feed.h"

#include <algorithm>
#include <utility>

#include "base/table.h"
#include "client/menu/colors.h"
#include "engine/ui/scroll.h"

namespace zrv::ZrvHudWidgets {
namespace {

constexpr std::size_t MAX_ROWS = 5;
constexpr std::int64_t FADES_MS = 5000, GONE_MS = 6000;

constexpr Color PLAIN = Color::hex(0xc9c3b5);
constexpr Table<Cause, const char*> CAUSES{{"PISTOL", "RIFLE", "SHOTGUN", "BELT-FED", "MOUNTED MG", "RPG",
                                            "GRENADE", "BARREL", "MOLOTOV", "DRIVE-BY", "HERO"}};
constexpr Table<CallIn, const char*> CALLS{{"?", "SNITCH", "HOMIES", "DRIVE-BY", "HERO"}};

std::vector<RichLine::Run> line_of(const FeedEntry::Kill& kill) {
  std::string killer = kill.killer;
  if (!kill.tag.empty()) {
    std::string tag = kill.tag;
    std::erase(tag, '[');
    killer = "[" + tag + "] " + killer;
  }
  std::vector<RichLine::Run> line{{killer, team_color(kill.killer_team), true},
                                  {std::string("  ") + CAUSES[kill.cause] + "  ", PLAIN},
                                  {kill.victim, team_color(kill.victim_team), true}};
  if (!kill.taunt.empty()) line.push_back({"  “" + kill.taunt + "”", GOLD, false, true});
  return line;
}

std::vector<RichLine::Run> line_of(const FeedEntry::Call& call) {
  return {{call.caller, team_color(call.caller_team), true},
          {" called ", Color{}},
          {CALLS[call.call], GOLD, true}};
}

}  // namespace

std::vector<RichLine::Run> feed_line(const FeedEntry& entry) {
  return std::visit([](const auto& what) { return line_of(what); }, entry.what);
}

KillFeed::KillFeed(const Clock& clock, std::string name) : VBox(std::move(name)), clock_(clock) {
  filter = Filter::ignore_all;
  set_gap(Look::separation, 4.0f);
}

void KillFeed::push(const FeedEntry& entry, float font_size) {
  auto& panel = add<Panel>("Row");
  StyleBox ground = pill_style(Color{0.0f, 0.0f, 0.0f, entry.local ? 0.7f : 0.5f}, 8.0f);
  ground.margin = row_margin;
  if (entry.local) {
    ground.border = GOLD;
    ground.border_width = 1.5f;
  }
  if (entry.fatal) {
    ground.fill = Color{0.3f, 0.02f, 0.03f, 0.85f};
    ground.border = Color::hex(0xff4a4a);
    ground.border_width = 2.0f;
    font_size *= 1.2f;
  }
  panel.set_style(ground);
  auto& line = panel.add<RichLine>("Line");
  line.set_font(Font{}.sized(font_size));
  line.set_runs(feed_line(entry));
  line.set_outline(Outline{Color{0.0f, 0.0f, 0.0f, 0.6f}, 3.0f});
  rows_.push_back({&panel, &line, clock_.ms(), font_size, entry.fatal});
  keep_fatal_last();
  while (rows_.size() > MAX_ROWS) drop_oldest();
}

// The last row is the one that is always there.
void KillFeed::keep_fatal_last() {
  const auto fatal = std::ranges::find(rows_, true, &Row::fatal);
  if (!down_ || fatal == rows_.end()) return;
  fatal->panel->move_to_index(static_cast<int>(children().size()) - 1);
  std::rotate(fatal, fatal + 1, rows_.end());
}

void KillFeed::drop_oldest() {
  rows_.front().panel->free_later();
  rows_.erase(rows_.begin());
}

// Where the line is too long for its place, smaller letters still tell who it was, and with what.
void KillFeed::fit_newest(const Vec2f& room) {
  constexpr float LEAST = 10.0f;
  Row& row = rows_.back();
  if (std::exchange(row.fitted, room) == room) return;
  for (float size = row.font_size; size >= LEAST; --size) {
    row.line->set_font(Font{}.sized(size));
    if (row.panel->min_height(room.x) <= room.y) return;
  }
}

// Half a line tells nothing: the oldest give way.
void KillFeed::show_whole_rows() {
  const auto* viewport = above<Scroll>();
  if (!viewport || rows_.empty()) return;
  float room = viewport->size().y;
  fit_newest(viewport->size());
  for (auto row = rows_.rbegin(); row != rows_.rend(); ++row) {
    room -= row->panel->min_height(size().x);
    row->panel->show(row == rows_.rbegin() || room >= 0.0f);
    room -= gap(Look::separation);
  }
}

void KillFeed::on_frame(double /*seconds*/) {
  const std::int64_t now = clock_.ms();
  for (Row& row : rows_)
    if (row.fatal && down_) row.born = now;
  while (!rows_.empty() && now - rows_.front().born > GONE_MS) drop_oldest();
  show_whole_rows();
  for (const Row& row : rows_) {
    const std::int64_t fading = std::max<std::int64_t>(0, now - row.born - FADES_MS);
    row.panel->opacity = 1.0f - static_cast<float>(fading) / static_cast<float>(GONE_MS - FADES_MS);
  }
}

}  // namespace zrv::ZrvHudWidgets
