#include "client/hud/practice_guide.h"

#include <cmath>

#include "base/table.h"
#include "client/input/controller_prompts.h"
#include "client/input/input_router.h"
#include "client/menu/ui_theme.h"
#include "engine/text/text_catalog.h"

namespace zrv {
namespace {

constexpr Table<Checkpoint, std::string_view> TITLES{{"Move", "Look", "Fire", "Reload", "Objective"}};

std::string instruction(const PracticeState& state, const ZrvInputRouter& router,
                        const ZrvTextCatalog& texts) {
  using ZrvControllerPrompts::Action;
  constexpr Action ACTIONS[] = {Action::move, Action::look, Action::fire, Action::reload};
  if (state.complete()) return texts.message("Practice complete · Hide tips and keep playing.");
  if (state.next() != Checkpoint::objective) {
    const auto glyph = ZrvControllerPrompts::get_glyph(ACTIONS[state.done], router.prompt_layout(),
                                                       router.preferences, router.input());
    return texts.message("Practice · {instruction}", {{"instruction", glyph.accessible_name}});
  }
  if (state.mode == Mode::ffa) return texts.message("Practice · Defeat an opponent.");
  if (state.mode == Mode::tdm) return texts.message("Practice · Defeat an opponent for your crew.");
  return texts.message("Practice · Enter a marked zone and hold it.");
}

// Only fingers and a free pointer reach the card's buttons. The menu has the same, and a key.
std::string help(const ZrvInputRouter& router, const ZrvTextCatalog& texts) {
  const ControlLayout layout = router.prompt_layout();
  if (layout == ControlLayout::touch) return texts.message("Controls help");
  const auto menu = ZrvControllerPrompts::get_glyph(ZrvControllerPrompts::Action::menu, layout,
                                                    router.preferences, router.input());
  return texts.message("Help · {key}", {{"key", menu.glyph_text}});
}

}  // namespace

PracticeTexts practice_texts(const PracticeState& state, const ZrvInputRouter& router,
                             const ZrvTextCatalog& texts) {
  const std::string progress =
      state.complete()
          ? texts.message("{done} of {total} · Complete", {{"done", state.done}, {"total", CHECKPOINTS}})
          : texts.message("{done} of {total} · {step}",
                          {{"done", state.done},
                           {"total", CHECKPOINTS},
                           {"step", texts.message(TITLES[static_cast<Checkpoint>(state.done)])}});
  return {progress, instruction(state, router, texts), help(router, texts)};
}

ZrvPracticeGuide::ZrvPracticeGuide(const ZrvTextCatalog& texts)
    : Panel("PracticeGuide"), column_(add<VBox>("Column")) {
  filter = Filter::ignore;  // a thumb that looks around may come across it
  progress_ = &column_.add<Label>("PracticeProgress", "", TextTier::body);
  progress_->set_wrap(Wrap::words);
  lines_ = &column_.add<Grid>("Lines", 2);
  instruction_ = &lines_->add<Label>("PracticeInstruction", "", TextTier::body);
  instruction_->set_wrap(Wrap::words);
  instruction_->expand_x();
  buttons_ = &lines_->add<HBox>("Buttons");
  help_ = &buttons_->add<Button>("PracticeControlsHelp", texts.message("Controls help"));
  skip_ = &buttons_->add<Button>("PracticeSkip", texts.message("Hide tips"));
  // The standard ones are as dark as the card.
  for (Button* button : {help_, skip_}) {
    button->set_style(Theme::action_style({1.0f, 1.0f, 1.0f, 0.1f}));
    button->set_style(Theme::action_style({1.0f, 1.0f, 1.0f, 0.2f}), Look::hover);
    button->set_style(Theme::action_style({1.0f, 1.0f, 1.0f, 0.2f}), Look::pressed);
  }
  skip_->tooltip = texts.message("Hide tutorial tips and keep playing.");
  skip_->notes.accessible_name = texts.message("Hide tutorial tips");
  hear(help_->pressed, [this] { help_requested.emit(); });
  hear(skip_->pressed, [this] { skip_requested.emit(); });
  hide();
}

void ZrvPracticeGuide::bind(const PracticeTexts& texts) {
  progress_->set_text(texts.progress);
  instruction_->set_text(texts.instruction);
  help_->set_text(texts.help);
}

// The card's texts have a scale of their own, as it may have to shrink. Where it is narrow, its buttons stand
// below the instruction; where there is no room for them, the menu has the same.
Vec2f ZrvPracticeGuide::fit(const LayoutMeasure::Card& card) {
  constexpr float READABLE = 200.0f;
  if (card.text_scale != text_scale()) set_theme(ZrvUiTheme::create(card.text_scale));
  set_style(
      StyleBox{.fill = Color::hex(0x111820), .radius = 8.0f, .margin = Vec2f(card.buttons ? 12.0f : 6.0f)});
  column_.set_gap(Look::separation, card.buttons ? 8.0f : 0.0f);
  buttons_->show(card.buttons);
  const float gap = std::max(12.0f, std::ceil(card.gap));
  buttons_->set_gap(Look::separation, gap);
  for (Button* button : {help_, skip_}) button->set_min_size(Vec2f(card.unit));
  const float beside = card.width - 2.0f * style().margin.x - gap - buttons_->min_width();
  lines_->set_columns(beside >= READABLE * card.text_scale ? 2 : 1);
  const float width = std::max(card.width, min_width());
  return {width, min_height(width)};
}

}  // namespace zrv
