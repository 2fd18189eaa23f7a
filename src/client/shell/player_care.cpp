#include "client/shell/player_care.h"

#include "base/features.h"
#include "base/main_loop.h"
#include "client/player/player.h"
#include "engine/ui/ui_root.h"
#include "engine/window/window.h"
#include "net/api_client.h"

namespace zrv {
namespace {

constexpr int ABOVE_MENUS = 60;  // and below the warning of a phone that is too hot
constexpr std::int64_t GOODBYE_MS = 2000;

}  // namespace

PlayerCare::PlayerCare(const ScreenKit& kit, const Parts& parts)
    : kit_(kit),
      parts_(parts),
      polls_(kit.services.loop.input.connect([this] { http_.poll(); })),
      updates([this](HttpRequest request) { return http_.send(std::move(request)); }, kit.services.version),
      activity(kit.services.loop, kit.player.api, static_cast<std::uint64_t>(kit.services.clock.us())),
      feedback_queue(kit.services.loop, kit.services.user_files, kit.player),
      feedback(kit, parts.economy, feedback_queue, parts.in_match),
      safety_panel(
          kit.frame.panel().ui()->add_layer("Safety", ABOVE_MENUS).add<ZrvSafetyPanel>(kit.services)),
      safety(kit, safety_panel),
      downloader_(kit.services.loop, kit.services.user_files, kit.services.version),
      update_flow_(updates, downloader_, kit.services.user_files, kit.services.version,
                   kit.services.platform),
      update_screen_(kit, update_flow_, downloader_, parts.open_browser) {
  update_flow_.prune_installed();
  activity.state_provider = [this] {
    const bool signed_in = kit_.player.session && !kit_.player.api.access_token().empty();
    return signed_in && !kit_.player.suspended && seen_by_somebody() ? parts_.doing() : "";
  };
  activity.mode_provider = parts.mode;
  activity.api_ready = [this] {
    return seen_by_somebody() && (!kit_.player.api.base_url().empty() || kit_.player.find_backend());
  };
  Navigator& navigator = kit.navigator;
  navigator.set("feedback", [this] { feedback.open_feedback(); });
  navigator.set("update", [this] { update_screen_.open(); });
  navigator.set("check_updates", [this] { update_screen_.check_now(); });
}

bool PlayerCare::seen_by_somebody() const {
  const Window* window = kit_.frame.panel().ui()->window();
  return window && window->draws();
}

void PlayerCare::at_home() {
  if (kit_.services.features.brox_demo) return;
  if (seen_by_somebody() && !kit_.services.features.web) tasks_.run(updates.check());
  tasks_.run(flush_quietly());
}

// Whoever has only practised is signed in for what he has written.
Task<> PlayerCare::flush_quietly() {
  if (feedback_queue.items().empty()) co_return;
  co_await kit_.player.ensure_connected();
  co_await feedback_queue.flush();
}

Task<> PlayerCare::say_goodbye() {
  Task<> flushing = feedback_queue.flush();
  const std::int64_t until = kit_.services.clock.ms() + GOODBYE_MS;
  while (!flushing.done() && kit_.services.clock.ms() < until) co_await kit_.services.loop.next_frame();
}

}  // namespace zrv
