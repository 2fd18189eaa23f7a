// Who dropped whom, and who called what: the last five lines, for six seconds each, and who dropped the
// player for as long as he lies there.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/clock.h"
#include "client/narrator/feed_entry.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"

namespace zrv::ZrvHudWidgets {

std::vector<RichLine::Run> feed_line(const FeedEntry& entry);

class KillFeed : public VBox {
 public:
  explicit KillFeed(const Clock& clock, std::string name = "KillFeed");
  std::string_view type_name() const override { return "KillFeed"; }

  void push(const FeedEntry& entry, float font_size);
  // The player is dead: who did it stays, and stands out, until he is back.
  void set_down(bool down) { down_ = down; }
  bool empty() const { return rows_.empty(); }

  Vec2f row_margin{6.0f};  // of rows to come

 protected:
  void on_frame(double seconds) override;

 private:
  struct Row {
    Control* panel;
    RichLine* line;
    std::int64_t born;
    float font_size;
    bool fatal;
    Vec2f fitted{0.0f};  // the room that its letters were chosen for
  };
  void keep_fatal_last();
  void drop_oldest();
  void fit_newest(const Vec2f& room);
  void show_whole_rows();

  const Clock& clock_;
  bool down_ = false;
  std::vector<Row> rows_;  // oldest first
};

}  // namespace zrv::ZrvHudWidgets
