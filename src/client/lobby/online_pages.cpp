// What stands on each screen of online play.
#include <algorithm>

#include "base/clock.h"
#include "base/features.h"
#include "client/input/input_router.h"
#include "client/lobby/online_screens.h"
#include "client/menu/activity_line.h"
#include "client/menu/hold_back.h"
#include "client/menu/sponsor_card.h"
#include "client/menu/ui_theme.h"
#include "client/menu/upkeep.h"
#include "client/screens/home_columns.h"
#include "client/shop/cosmetics/locker_view.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_root.h"
#include "sim/map/maps.h"
#include "sim/rules/modes.h"

namespace zrv {
namespace {

Mode next(Mode mode) {
  const auto* at = std::ranges::find(ZrvModes::IDS, mode);
  return ++at == std::end(ZrvModes::IDS) ? ZrvModes::IDS[0] : *at;
}

}  // namespace

void OnlineScreens::add_home(Box& box) {
  const ZrvTextCatalog& texts = services_.texts;
  const HomeColumns columns = home_columns(frame_, box);
  columns.overview.add<ActivityLine>(parts_.activity);
  line(columns.overview, "Progress", [this, &texts] {
    const auto& profile = flow_.profile;
    if (!profile || profile->player_id != flow_.session_player_id()) return message("Progress unavailable");
    return texts.message("{xp} XP · {credits} cosmetic credits",
                         {{"xp", profile->xp}, {"credits", profile->cosmetic_credits}});
  });
  frame_.button(columns.overview, "Refresh confirmed progression",
                [this] { tasks_.run(flow_.carry_out(flow_.refresh_profile())); });

  action(columns.actions, "Quick match", [this] { play_.queue(input_type()); }, true);
  if (flow_.modes_supported()) {
    Button& mode =
        frame_.button(columns.actions, "Mode", [this] { flow_.queue_mode = next(flow_.queue_mode); });
    mode.add<Upkeep>([this, &texts, &mode] {
      mode.set_text(texts.message("Mode · {mode}",
                                  {{"mode", texts.message(ZrvModes::display_name(flow_.queue_mode))}}));
    });
  }
  action(columns.actions, "Create crew room · bots fill",
         [this] { tasks_.run(flow_.carry_out(flow_.create_room(true))); });
  action(columns.actions, "Join crew with code", [this] { join_.open_join_modal(); });
  action(columns.actions, "Locker", [this] { flow_.show(OnlineScreen::Locker); });
  ZrvUiTheme::emphasis(frame_.fixed_menu_back([this] { navigator_.open("home"); }), false);
}

void OnlineScreens::add_locker(Box& box) {
  auto& view = box.add<ZrvLockerView>(kit_, account_);
  Button& back = frame_.fixed_menu_back([this] { flow_.show(OnlineScreen::Home); });
  ZrvUiTheme::emphasis(back, false);
  action(frame_.footer(), "Refresh confirmed ownership", [&view] { view.refresh(); }).expand_x();
  back.add<Upkeep>([this, &view, &back] { back.set_disabled(view.running() || flow_.busy); });
  view.focus_initial(&back);
}

void OnlineScreens::add_queue(Box& box) {
  const ZrvTextCatalog& texts = services_.texts;
  box.add<Label>("Searching", message("Finding a match"), TextTier::section);
  line(box, "SearchStatus", [this, &texts] {
    const bool waits = flow_.allocation && flow_.allocation->status == AllocationStatus::queued;
    const std::int64_t since = flow_.queue_view_started_ms;
    const std::int64_t ms = since < 0 ? 0 : std::max<std::int64_t>(0, services_.clock.ms() - since);
    return texts.message(
        "Elapsed in this search view · {seconds}s\n{phase}",
        {{"seconds", ms / 1000},
         {"phase", message(waits ? "Waiting for players" : "Allocating a dedicated process")}});
  });
  box.add<ActivityLine>(parts_.activity);
  const auto note = [&](const char* name, std::string_view text) {
    box.add<Label>(name, message(text)).set_wrap(Wrap::words);
  };
  const bool bots = !flow_.room || flow_.room->bot_fill;
  note("Bots", bots ? "Bots may fill open slots" : "Bot fill is off for this friend room");
  note("Terms", flow_.room
                    ? "Assigning a dedicated process for this friend room. Allocation may take up to 30 "
                      "seconds."
                    : "Public matches allow a 15-second population wait. Process allocation has a "
                      "separate timeout of up to 30 seconds.");
  mark_way_back(
      action(box, "Cancel search", [this] { tasks_.run(flow_.carry_out(flow_.cancel_queue())); }, true));
  hold_back_presses(frame_.panel());  // a second press on what led here cancels nothing
}

void OnlineScreens::add_connecting(Box& box) {
  const ZrvTextCatalog& texts = services_.texts;
  if (const auto& to = flow_.allocation) {
    const bool usual = to->mode == Mode::turf && to->map == ZrvMaps::DEFAULT;
    box.add<Label>(
           "Where",
           usual ? message("Block01 · Territory control")
                 : texts.message("{map} · {mode}", {{"map", parts_.maps.display_name(to->map)},
                                                    {"mode", message(ZrvModes::display_name(to->mode))}}),
           TextTier::section)
        .set_wrap(Wrap::words);
  }
  line(box, "ConnectionStatus", [this] {
    const ZrvOnlineClient& client = play_.client;
    return message(client.actor_id() > 0 ? "Synchronizing server clock"
                   : client.closed()     ? "Preparing secure connection"
                   : client.secured()    ? "Verifying match admission"
                                         : "Verifying secure transport");
  });
  line(box, "Input", [this, &texts] {
    const char* hands = services_.features.mobile ? "Touch" : "Mouse and keyboard";
    const bool pad = parts_.router.active_input() == ActiveInput::gamepad;
    return texts.message("Input · {input}", {{"input", message(pad ? "Controller" : hands)}});
  });
  box.add<ZrvSponsorCard>(services_);
  // This works also while the backend is asked for the way in, which may take long.
  Button& cancel =
      mark_way_back(frame_.button(box, "Cancel connection", [this] { play_.cancel_connection(); }, true));
  cancel.add<Upkeep>([this, &cancel] { cancel.set_disabled(play_.client.actor_id() > 0); });
  cancel.grab_focus();
}

void OnlineScreens::add_recovery(Box& box) {
  const ZrvTextCatalog& texts = services_.texts;
  const bool ready = flow_.allocation && flow_.allocation->status == AllocationStatus::ready;
  if (shown_.resumable)
    action(
        box, ready ? "Resume match" : "Resume search",
        [this] { tasks_.run(flow_.carry_out(flow_.resume_pending())); }, true);
  if (shown_.reconnecting) {
    Button& again = frame_.button(box, "Reconnect", [this] { play_.reconnect(); }, true);
    again.add<Upkeep>([this, &texts, &again] {
      again.set_text(texts.message("Reconnect · {seconds}s", {{"seconds", play_.reconnect_seconds()}}));
      again.set_disabled(!play_.can_reconnect());
    });
    again.grab_focus();
  }
  const char* reason = flow_.boot_failed
                           ? "Online play is unavailable. Local Practice needs no connection and grants no "
                             "online rewards."
                           : "Could not reach a playable match. Your confirmed rewards remain on the server.";
  box.add<Label>("Reason", message(reason)).set_wrap(Wrap::words);
  const bool only_way = !shown_.resumable && !shown_.reconnecting;
  Button& retry = action(box, "Retry", [this] { open(); }, only_way);
  if (!retry.ui()->focused()) retry.grab_focus();  // the way back into the match is off just now
  // Who wanted to play can do so at once.
  const auto practise = [this] {
    navigator_.open("home");  // leaves online play, whose screens would come over the others
    navigator_.open("practice_setup");
  };
  if (flow_.boot_failed) frame_.button(box, "Practice", practise).grab_focus();
  ZrvUiTheme::emphasis(frame_.fixed_menu_back([this] { navigator_.open("home"); }), false);
}

}  // namespace zrv
