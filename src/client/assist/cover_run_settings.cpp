// What the cover run and the practice bots keep from match to match.
#include "base/log.h"
#include "base/settings.h"
#include "base/table.h"
#include "client/assist/cover_run.h"
#include "client/menu/screen_frame.h"
#include "engine/text/text_catalog.h"
#include "sim/bots/bots.h"

namespace zrv {
namespace {

constexpr Table<Difficulty, const char*> SKILLS{{"Bot skill: Easy", "Bot skill: Normal", "Bot skill: Hard"}};

std::string way_to_choose(const ZrvInputRouter& router) {
  switch (router.prompt_layout()) {
    case ControlLayout::touch:
      return "tap a highlighted cover or objective marker, tap again";
    case ControlLayout::keyboard:
      return "look at a highlighted cover or objective marker, press " + router.input().key_name('F') +
             " twice";
    default:
      return "look at a highlighted cover or objective marker, click the right stick twice";
  }
}

void store(Files& files, std::string_view section, std::string_view key, Json value) {
  Settings settings(files, std::string(ZrvCoverRun::PREFS_PATH));
  settings.set(section, key, std::move(value));
  if (!settings.save()) log_error("cover_run.cfg could not be written");
}

}  // namespace

void ZrvCoverRun::set_enabled(bool enabled) {
  if (enabled == enabled_) return;
  enabled_ = enabled;
  store(around_.services.user_files, "cover_run", "enabled", enabled);
  if (!enabled) runner_.cancel();
  show_switch();
}

void ZrvCoverRun::show_switch() {
  around_.toggle.set_on_quietly(enabled_);
  around_.toggle.set_caption(around_.services.texts.message(enabled_ ? "COVER" : "FREE"));
}

Difficulty ZrvCoverRun::saved_difficulty(Files& files) {
  const Settings settings(files, std::string(PREFS_PATH));
  const Json& value = settings.get("bots", "difficulty");
  return normalize_difficulty(value.is_string() ? value.get<std::string>() : std::string());
}

void ZrvCoverRun::save_difficulty(Files& files, Difficulty difficulty) {
  store(files, "bots", "difficulty", std::string(text(difficulty)));
}

void ZrvCoverRun::add_menu_options(ScreenFrame& frame, Control& box, ZrvBots* practice_bots) {
  const auto add = [&](const char* name, auto text, auto change) -> Button& {
    Button& option = frame.button(box, text(), [this, &box, name, text, change] {
      change();
      box.find<Button>(name)->set_text(around_.services.texts.message(text()));
    });
    option.set_name(name);
    return option;
  };
  Button& option = add(
      "CoverRunOption",
      [this] { return enabled_ ? "Cover run (third person): On" : "Cover run (third person): Off"; },
      [this] { set_enabled(!enabled_); });
  option.tooltip = std::string("Third person: ") + way_to_choose(around_.router) +
                   ", and your character runs there while you keep shooting.";
  if (!practice_bots) return;
  const auto skill = [practice_bots] { return practice_bots->difficulty(); };
  Button& bots = add(
      "BotSkillOption", [skill] { return SKILLS[skill()]; },
      [this, practice_bots, skill] {
        const auto next = static_cast<Difficulty>((static_cast<std::size_t>(skill()) + 1) % SKILLS.size());
        practice_bots->set_difficulty(next);
        save_difficulty(around_.services.user_files, next);
      });
  bots.tooltip =
      "Practice bots: Easy reacts slower and misses more; Hard uses cover, flanks and grenades aggressively.";
}

}  // namespace zrv
