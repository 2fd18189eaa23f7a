#include "client/shell/preparation.h"

#include <cmath>

#include "client/menu/hold_back.h"
#include "client/menu/sponsor_card.h"
#include "client/screens/practice_setup.h"
#include "engine/resources/assets.h"
#include "engine/text/text_catalog.h"

namespace zrv {

Preparation::Preparation(const Services& services, ScreenFrame& frame, const Navigator& navigator,
                         const ZrvPresentationPreferences& presentation, ZrvVisualAssets& assets)
    : services_(services),
      frame_(frame),
      navigator_(navigator),
      presentation_(presentation),
      assets_(assets),
      told_(assets.progress_changed.connect([this](double part) { update_preparation_progress(part); })) {}

Task<bool> Preparation::prepare_play_view(std::string street, std::string place) {
  const QualityTier tier = presentation_.values().quality_tier;
  const bool here = assets_.at_hand(street);
  if (here && assets_.is_prepared(tier)) co_return true;
  const int epoch = ++epoch_;
  waits_ = true;
  show(place);
  const ZrvVisualAssets::Cancelled gone = [this, epoch] { return epoch != epoch_; };
  Task<Result<>> preparing = assets_.prepare(gone, tier);
  const Result<> ready = co_await std::move(preparing);
  Task<> reading = assets_.wait_for(street, gone);
  co_await std::move(reading);
  if (gone()) co_return false;
  waits_ = false;
  if (!ready) {
    failed.emit(ready.code());
    show_failure();
  }
  co_return static_cast<bool>(ready);
}

void Preparation::show(const std::string& place) {
  const ZrvTextCatalog& texts = services_.texts;
  Box& box = frame_.shell(
      texts.message("PREPARING {place}", {{"place", place.empty() ? texts.message("THE STREETS") : place}}),
      "Loading local game assets before online admission. You can return Home.");
  progress_ = box.add<Label>("PreparationProgress");
  progress_->set_wrap(Wrap::words);
  update_preparation_progress(0.0);
  box.add<ZrvSponsorCard>(services_);
  // "Cancel" stands where "Back" stood, so that a second tap on "Start" meets nothing.
  Button& cancel =
      mark_way_back(frame_.button(frame_.footer(), "Cancel", [this] { navigator_.open("home"); }, true));
  cancel.expand_x();
  cancel.grab_focus();
  frame_.footer().add<Control>("Rest").expand_x(PracticeSetup::START_SHARE);
  hold_back_presses(frame_.panel());
}

void Preparation::show_failure() {
  Box& box =
      frame_.shell("PREPARATION INTERRUPTED", "Game assets could not be prepared. Return Home and retry.");
  mark_way_back(frame_.button(box, "Home", [this] { navigator_.open("home"); }, true)).grab_focus();
}

void Preparation::update_preparation_progress(double fraction) {
  if (!progress_) return;
  const ZrvTextCatalog& texts = services_.texts;
  progress_->set_text(assets_.cut_off() ? texts.message("The connection is lost. Trying again…")
                                        : texts.message("Preparing arena and equipment · {progress}%",
                                                        {{"progress", std::lround(fraction * 100.0)}}));
}

}  // namespace zrv
