#include "client/offers/result_offers.h"

#include <algorithm>
#include <array>

#include "client/menu/upkeep.h"
#include "client/player/play_records.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"

namespace zrv {
namespace {

template <std::size_t count>
bool is_one_of(std::string_view word, const std::array<std::string_view, count>& all) {
  return std::ranges::find(all, word) != all.end();
}

// The player can do nothing about these, so asking again is no use.
constexpr std::array<std::string_view, 7> SETTLED{"disabled",
                                                  "production_not_configured",
                                                  "audience_not_allowed",
                                                  "native_unavailable",
                                                  "study_pending",
                                                  "study_control",
                                                  "study_permission"};

void switch_off(Button& button, std::string reason) {
  button.set_disabled(!reason.empty());
  button.tooltip = reason;
  button.notes.disabled_reason = std::move(reason);
}

}  // namespace

std::string_view reward_copy(OfferState state, std::string_view reason_code) {
  constexpr std::array<std::string_view, 4> OFF{"disabled", "placement_disabled", "audience_not_allowed",
                                                "production_not_configured"};
  const auto because = [&](auto... reasons) { return ((reason_code == reasons) || ...); };
  if (state == OfferState::granted) return "+150 cash confirmed on the server (and 100 cosmetic credits).";
  if (state == OfferState::verifying)
    return "Verifying completion with the server. Next match remains available.";
  if (state == OfferState::showing) return "An optional ad is open.";
  if (is_one_of(reason_code, OFF))
    return "Optional ad rewards are turned off for this test. You can keep playing.";
  if (because("study_pending")) return "Checking optional offer settings. Next match remains available.";
  if (because("study_control", "study_permission"))
    return "An optional offer is unavailable for this match. You can keep playing.";
  if (because("native_unavailable"))
    return "Optional ads are unavailable on this device. You can keep playing.";
  if (because("consent_required", "consent_pending"))
    return "Ad privacy permission is needed before an optional ad can load.";
  if (state == OfferState::available) return "Optional · 100 cosmetic credits after server verification.";
  return "Optional reward unavailable right now. Next match is still available.";
}

ResultOffers::ResultOffers(const Services& services, ScreenFrame& frame, ZrvOptionalFlows& flows)
    : services_(services),
      frame_(frame),
      flows_(flows),
      focus_(flows.focus_restore_requested.connect([this](const auto& control) { restore_focus(control); })) {
}

std::string ResultOffers::message(std::string_view sentence) const {
  return services_.texts.message(sentence);
}

// Gives the focus back after the frame, since the button is off until then. The screen may have changed
// meanwhile.
void ResultOffers::restore_focus(const std::string& control) {
  frame_.panel().call_later([this, control] {
    auto* button = frame_.panel().find<Button>(control);
    if (!button || !button->grab_focus()) frame_.restore_safety_fallback_focus();
  });
}

Button& ResultOffers::add_share(Control& box, const OnlineResult& result) {
  Button& share = frame_.button(box, "Share confirmed result",
                                [this, result] { tasks_.run(flows_.share_result(result)); });
  share.set_name(ZrvOptionalFlows::SHARE_CONTROL);
  std::string never;
  if (result.match.reason == EndReason::cancelled)
    never = "Cancelled matches do not create a played-match card";
  else if (!ZrvModes::has_teams(result.match.mode))
    never = "Cards show two crews. A Free For All has none.";
  else if (!flows_.sharing().can("share_png"))
    never = "Sharing is unavailable here.";
  share.add<Upkeep>([this, &share, never = message(never)] {
    switch_off(share, never.empty() && !flows_.may_share() ? message("One moment…") : never);
  });
  return share;
}

void ResultOffers::add_controls(Control& box, const OnlineResult& result) {
  add_share(box, result);
  auto& sharing = box.add<Label>("ShareNote");
  sharing.set_wrap(Wrap::words);
  Button& offer = frame_.button(box, "Watch optional ad · +150 cash & 100 credits",
                                [this] { tasks_.run(flows_.accept_offer()); });
  offer.set_name(ZrvOptionalFlows::REWARD_CONTROL);
  auto& note = box.add<Label>("OfferNote");
  note.set_wrap(Wrap::words);
  Button& retry = frame_.button(box, "Retry optional ad availability", [this] { flows_.retry_offer(); });
  box.add<Upkeep>([this, &sharing, &offer, &note, &retry] {
    std::string state(text(flows_.sharing().state()));
    std::ranges::replace(state, '_', ' ');
    sharing.set_text(services_.texts.message("Sharing · {state}. A chooser does not confirm delivery.",
                                             {{"state", message(state)}}));
    sharing.show(flows_.sharing().state() != ShareState::idle);

    const RewardView& view = flows_.rewards().view();
    const std::string copy = message(reward_copy(view.state, view.reason_code));
    switch_off(offer, view.state == OfferState::available ? "" : copy);
    std::string words = view.message.empty() ? copy : message(view.message);
    if (!view.support_reference.empty())
      words += "\n" + message("Support reference: ") + view.support_reference;
    note.set_text(std::move(words));
    const bool done = view.state == OfferState::showing || view.state == OfferState::verifying ||
                      view.state == OfferState::granted;
    switch_off(retry, done || is_one_of(view.reason_code, SETTLED) ? copy : "");
  });
}

// --- In a room

Button& ResultOffers::add_invite(Control& box, std::function<std::string()> join_code) {
  Button& invite = frame_.button(
      box, "Invite friends", [this, join_code = std::move(join_code)] { flows_.share_invite(join_code()); });
  invite.set_name(ZrvOptionalFlows::INVITE_CONTROL);
  invite.add<Upkeep>([this, &invite] {
    const bool can = flows_.sharing().can("share_invite");
    switch_off(invite, !can ? message("Sharing is unavailable here. Read or copy the friend code.")
                       : flows_.may_share() ? ""
                                            : message("One moment…"));
  });
  return invite;
}

std::string ResultOffers::invite_notice() const {
  using enum ShareStatus;
  const ShareStatus last = flows_.last_share_status();
  if (flows_.sharing().unresolved_native())
    return message("Android share chooser opened; delivery is not confirmed.");
  if (last == pending || last == settled) return message("Chooser closed. You can keep playing.");
  return last == unavailable ? message("Sharing is unavailable here. Read or copy the friend code.") : "";
}

}  // namespace zrv
