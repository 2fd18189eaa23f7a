#include "client/lobby/join_dialogue.h"

#include <algorithm>
#include <utility>

#include "client/lobby/recovery_copy.h"
#include "client/menu/ui_theme.h"
#include "client/menu/upkeep.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/pictures.h"
#include "engine/ui/scroll.h"
#include "engine/ui/text_field.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr int MAX_CODE = 64;
constexpr float FIELD_HEIGHT = 56.0f;
constexpr Color SHADE{0.0f, 0.0f, 0.0f, 0.72f};

Vec2f dialogue_size(const Vec2f& safe) {
  constexpr Vec2f LEAST{280.0f, 260.0f}, MOST{720.0f, 520.0f};
  constexpr float EDGE = 32.0f;
  return glm::clamp(safe - EDGE, LEAST, MOST);
}

}  // namespace

void JoinDialogue::open_join_modal() {
  if (overlay_ || flow_.busy || flow_.screen != OnlineScreen::Home) return;
  flow_.error_code.clear();
  overlay_ = frame_.panel().add<ColorRect>("FriendJoinOverlay", SHADE);
  overlay_->modal = true;
  overlay_->fill_parent();
  auto& dialogue = overlay_->add<Panel>("FriendJoinDialog");
  const auto fit = [this, &dialogue] {
    const Rect safe = overlay_->ui()->safe_area();
    const Vec2f size = dialogue_size(safe.size);
    dialogue.set_rect({safe.centre() - size * 0.5f, size});
  };
  dialogue.hear(frame_.laid_out, fit);
  fit();
  auto& box = dialogue.add<VBox>("Box");
  box.add<Label>("Title", services_.texts.message("Join friend room"), TextTier::section);
  add_form(box);
  add_buttons(box);
  code_->select_all();
  code_->grab_focus();
}

void JoinDialogue::add_form(Control& box) {
  const ZrvTextCatalog& texts = services_.texts;
  auto& scroll = box.add<Scroll>("JoinFormScroll");
  scroll.expand_y();
  auto& form = scroll.add<VBox>("Form");
  form.add<Label>("Explanation", texts.message("Paste the eight-character code from your friend."))
      .set_wrap(Wrap::words);
  code_ = form.add<TextField>("FriendCode", texts.message("8-character friend code"));
  code_->set_limit(MAX_CODE);
  code_->set_text(flow_.join_code_draft);
  code_->track_touch_target({0.0f, FIELD_HEIGHT});
  code_->hear(code_->changed, [this](const std::string& text) { flow_.join_code_draft = text; });
  code_->hear(code_->submitted, [this](const std::string& text) { join(text); });
  code_->add<Upkeep>([this, &field = *code_] { field.set_editable(!flow_.busy); });
  auto& wrong = form.add<Label>("JoinError");
  wrong.set_wrap(Wrap::words);
  wrong.set_text_color(Theme::GOLD);
  wrong.add<Upkeep>([this, &wrong] {
    wrong.set_text(error());
    wrong.show(!wrong.text().empty());
  });
  Button& create = frame_.button(form, "Create a room instead",
                                 [this] { tasks_.run(flow_.carry_out(flow_.create_room(true))); });
  create.add<Upkeep>([this, &create] { create.set_disabled(flow_.busy); });
}

std::string JoinDialogue::error() const {
  return services_.texts.message(flow_.busy ? "Working… Please wait."
                                            : friend_recovery_copy(flow_.error_code));
}

void JoinDialogue::add_buttons(Control& box) {
  auto& row = box.add<HBox>("Buttons");
  Button& join_button = frame_.button(row, "Join friend room", [this] { join(code_->text()); }, true);
  join_button.expand_x();
  Button& cancel = mark_way_back(frame_.button(row, "Cancel", [this] { close_join_modal(); }));
  cancel.expand_x();
  row.add<Upkeep>([this, &join_button, &cancel] {
    join_button.set_disabled(flow_.busy);
    cancel.set_disabled(flow_.busy);
    cancel.tooltip =
        services_.texts.message(flow_.busy ? "Wait for the bounded server response before closing."
                                           : "Close this dialog; keep the entered code.");
  });
}

void JoinDialogue::join(std::string code) {
  if (!flow_.busy) tasks_.run(enter(std::move(code)));
}

// A success shows the room, and with it another screen.
Task<> JoinDialogue::enter(std::string code) {
  Task<bool> joining = flow_.carry_out(flow_.join_room(std::move(code)));
  const bool joined = co_await std::move(joining);
  if (joined || !code_) co_return;
  code_->set_editable(true);
  code_->grab_focus();
}

void JoinDialogue::close_join_modal() {
  if (flow_.busy || !overlay_) return;
  flow_.error_code.clear();
  overlay_->free_later();
  overlay_ = {};
  if (auto* button = frame_.panel().find<Button>("Action_Join with code")) button->grab_focus();
}

}  // namespace zrv
