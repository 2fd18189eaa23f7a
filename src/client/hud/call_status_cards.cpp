#include "client/hud/call_status_cards.h"

#include <cmath>

#include "client/menu/colors.h"

namespace zrv {

CallStatusCards::CallStatusCards(const Clock& clock)
    : Scroll("CallStatus"), clock_(clock), stack_(add<VBox>("CallStatusStack")) {
  filter = Filter::ignore;
  set_bar_width(0.0f);  // nobody scrolls in a fight
  stack_.filter = Filter::ignore_all;
  stack_.set_gap(Look::separation, 4.0f);
  hide();
}

CallStatusCards::Card CallStatusCards::add_card() {
  auto& panel = stack_.add<Panel>("Card");
  auto& column = panel.add<VBox>("Column");
  column.set_gap(Look::separation, 2.0f);
  auto& text = column.add<Label>("StatusText");
  text.set_wrap(Wrap::words);
  text.set_font(Font{}.sized(font_size_));
  auto& left = column.add<ProgressBar>("TimeLeft");
  left.set_min_size({0.0f, 3.0f});
  return {&panel, &text, &left};
}

void CallStatusCards::show_rows(const std::vector<CallStatusRow>& rows) {
  while (cards_.size() > rows.size()) {
    cards_.back().panel->free_later();
    cards_.pop_back();
  }
  while (cards_.size() < rows.size()) cards_.push_back(add_card());
  for (std::size_t i = 0; i < rows.size(); ++i) {
    const CallStatusRow& row = rows[i];
    Card& card = cards_[i];
    card.text->set_text(row.text);
    card.text->set_text_color(mix(row.color, Color{}, 0.35f));
    card.left->set_value(100.0f * row.fraction);
    card.color = row.color;
    card.hostile = row.hostile;
  }
}

void CallStatusCards::fit(float font_size, const Vec2f& margin) {
  font_size_ = font_size;
  margin_ = margin;
  for (const Card& card : cards_) card.text->set_font(Font{}.sized(font_size));
}

// The edge of a warning pulses, while its words stay readable. Where there is no room for a whole card, there
// is none.
void CallStatusCards::on_frame(double /*seconds*/) {
  const float pulse = 0.8f + 0.2f * std::sin(static_cast<float>(clock_.ms() % 100'000) / 110.0f);
  for (const Card& card : cards_) {
    const bool whole = card.panel->rect().bottom() <= size().y + 0.5f;
    card.panel->opacity = whole ? 1.0f : 0.0f;
    const float strength = card.hostile ? pulse : 1.0f;
    StyleBox ground =
        ZrvHudWidgets::pill_style({0.03f, 0.04f, 0.06f, 0.9f}, 8.0f, card.color.alpha(0.9f * strength));
    ground.border_width = card.hostile ? 2.0f : 1.0f;
    ground.margin = margin_;
    card.panel->set_style(ground);
    card.left->opacity = strength;
  }
}

}  // namespace zrv
