#include "client/settings/settings_form.h"

#include <utility>

#include "client/menu/fitting_grid.h"
#include "client/menu/ui_theme.h"
#include "client/settings/setting_rows.h"
#include "engine/text/text_catalog.h"

namespace zrv {
namespace {

constexpr float HALF = 360.0f;  // least width

}  // namespace

SettingsForm::SettingsForm(std::string name, std::string_view heading, const Services& services)
    : VBox(std::move(name)), services_(services) {
  add<Label>("Heading", services_.texts.message(heading), TextTier::section);
}

SettingsForm::Halves SettingsForm::add_halves() {
  auto& grid = add<FittingGrid>("Settings", HALF, 2);
  grid.set_gap(Look::h_separation, 32.0f);
  for (const char* name : {"First", "Second"}) {
    auto& half = grid.add<VBox>(name);
    half.expand_x();
    half.set_align(Align::fill, Align::start);
  }
  return {*grid.at<VBox>("First"), *grid.at<VBox>("Second")};
}

void SettingsForm::add_save(Control& box, const std::string& name, std::string_view text) {
  save_ = &fit_setting(box.add<Button>(name, services_.texts.message(text)));
  save_->hear(save_->pressed, [this] { commit(); });
}

void SettingsForm::add_status(Control& box) {
  status_ = &box.add<Label>("Status", "", TextTier::body);
  status_->set_wrap(Wrap::words);
}

// What is unsaved wants to be saved next.
void SettingsForm::tell(std::string_view status, bool unsaved) {
  status_->set_text(services_.texts.message(status));
  ZrvUiTheme::emphasis(*save_, unsaved);
  unsaved_ = unsaved;
  told.emit();
}

}  // namespace zrv
