#include "client/settings/settings_form.h"

#include <utility>

#include "client/menu/ui_theme.h"
#include "client/settings/setting_rows.h"
#include "engine/text/text_catalog.h"

namespace zrv {

SettingsForm::SettingsForm(std::string name, std::string_view heading, const Services& services)
    : VBox(std::move(name)), services_(services) {
  add<Label>("Heading", services_.texts.message(heading), TextTier::section);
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
