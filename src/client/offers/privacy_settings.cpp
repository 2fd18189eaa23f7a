/*
 * Builds the controls for ad privacy and optional measurement into a box of the settings. The
 * controls keep no choice of their own: their callbacks hold references to Offers, ask it for the
 * current state and pass the player's decisions to it. The toggle and the retry button report
 * through one shared status label.
 */
#include "client/offers/privacy_settings.h"

#include "client/menu/upkeep.h"
#include "client/offers/offers.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"

namespace zrv {
namespace {

constexpr std::string_view EXPLANATION =
    "Optional measurement may include play sessions, match IDs, input type and ad/share milestones. It "
    "excludes room codes and credentials. This choice is separate from ad consent. Production collection is "
    "disabled; collection also requires current server permission. Turning off clears unsent optional "
    "events.";
constexpr std::string_view UNSAVED =
    "Off for this session. Could not save. The previous saved choice may return after restarting. Retry "
    "saving off.";

void add_ad_privacy(Control& box, const Services& services, ScreenFrame& frame, Offers& offers) {
  Button& options = frame.button(box, "Ad privacy options", [&offers] { offers.flows.privacy_options(); });
  const std::string none = services.texts.message("There are no ad privacy options here.");
  // The sentence is captured by value, since the local one is gone when the callback runs.
  options.add<Upkeep>([&options, &offers, none] {
    const bool needed = offers.flows.consent().privacy_options_required;
    options.set_disabled(!needed);
    options.tooltip = options.notes.disabled_reason = needed ? "" : none;
  });
}

void add_measurement_choice(Control& box, const Services& services, ScreenFrame& frame, Offers& offers) {
  const ZrvTextCatalog& texts = services.texts;
  box.add<Label>("MeasurementNote", texts.message(EXPLANATION), TextTier::disclosure).set_wrap(Wrap::words);
  auto& toggle = box.add<Button>("OptionalMeasurementChoice", texts.message("Allow optional measurement"),
                                 Button::Form::check);
  toggle.set_wrap(Wrap::words);
  toggle.track_touch_target({0.0f, 56.0f});
  // Set before the handler below is attached, so that building the control makes no choice.
  toggle.set_on_quietly(offers.measurement.opted_in());
  toggle.set_disabled(!offers.can_choose());
  if (toggle.disabled())
    toggle.tooltip = toggle.notes.disabled_reason =
        texts.message("You are not signed in. Play online first.");
  auto& status = box.add<Label>("MeasurementStatus");
  status.set_wrap(Wrap::words);
  // Holds only references, to the label and the texts, so the callbacks can keep copies of it
  // after this function returns. An empty sentence hides the label.
  const auto say = [&status, &texts](std::string_view sentence) {
    status.set_text(texts.message(sentence));
    status.show(!sentence.empty());
  };
  // An off that could not be saved is told again whenever the settings are built anew.
  say(offers.off_unsaved() ? UNSAVED : "");

  Button& retry = frame.button(box, "Retry saving measurement off", [&offers, say] {
    say(offers.choose_measurement(false) ? "Optional measurement off. Choice saved." : UNSAVED);
  });
  retry.add<Upkeep>([&retry, &offers] { retry.show(offers.off_unsaved()); });
  toggle.hear(toggle.toggled, [&toggle, &offers, say](bool on) {
    const bool stored = offers.choose_measurement(on);
    // Follows what Offers now holds and not the click, since the choice may have been refused.
    toggle.set_on_quietly(offers.measurement.opted_in());
    // Failure comes first, and an unsaved off has its own text, because it counts for this session
    // although the older choice may return.
    say(!stored ? (offers.off_unsaved() ? UNSAVED : "Choice could not be saved. Try again.")
        : on    ? "Choice saved. Collection still requires current server permission."
                : "Optional measurement off. Unsent events cleared.");
  });
}

}  // namespace

void add_privacy_settings(Control& box, const Services& services, ScreenFrame& frame, Offers& offers) {
  add_ad_privacy(box, services, frame, offers);
  add_measurement_choice(box, services, frame, offers);
}

}  // namespace zrv
