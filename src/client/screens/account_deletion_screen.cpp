#include "client/screens/account_deletion_screen.h"

#include <utility>

#include "client/menu/upkeep.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_root.h"

namespace zrv {

// Whoever shares this device must not take somebody else's account for its guest.
std::string AccountDeletionScreen::warning(bool guest) const {
  const ZrvTextCatalog& texts = services_.texts;
  if (guest)
    return texts.message(
        "This permanently removes this guest account, its cosmetics and access. Match and reward records may "
        "be retained only as deidentified records under the deletion policy. Guest recovery is unavailable. "
        "Cancel keeps your account.");
  const std::string whose =
      player_.signed_in() ? texts.message("Signed in as {name}", {{"name", player_.profile->name}}) + "\n"
                          : "";
  return whose +
         texts.message(
             "This permanently removes this account from all devices, with its gold, gear and cosmetics. "
             "Signing in by email does not bring it back. Match and reward records may be retained only as "
             "deidentified records under the deletion policy. Cancel keeps the account.");
}

std::string AccountDeletionScreen::notice() const {
  using enum ZrvAccountDeletion::State;
  const ZrvTextCatalog& texts = services_.texts;
  switch (deletion_.state()) {
    case queued:
      return texts.message(
          "Deletion request confirmed by the server. Access is revoked. Cleanup follows the configured "
          "deletion policy; completion is not yet confirmed.");
    case uncertain:
      return texts.message(
          "The server acknowledgement was lost. The deletion may already be queued. Do not assume the "
          "account is active or deleted. No new guest has been created.");
    case confirming:
    case submitting:
      return texts.message("Confirming with the server… This request may finish even if the app closes.");
    case failed:
      return warning_ + "\n" +
             texts.message(
                 "Confirmation failed. Your deletion was not acknowledged. Try again when connected.");
    case idle:
      return warning_;
  }
  return "";
}

void AccountDeletionScreen::open_account_deletion() {
  if (!deletion_.busy() &&
      std::exchange(asked_for_, player_.session_player_id()) != player_.session_player_id())
    deletion_.forget();
  const bool guest = !economy_.has_account();
  warning_ = warning(guest);
  Box& box = frame_.shell(guest ? "DELETE GUEST ACCOUNT" : "DELETE ACCOUNT", notice());
  economy_.end_with_sign_out(box);
  Label& description = frame_.description();
  Button& close = mark_way_back(frame_.button(box, "Cancel", [this] { navigator_.open("settings"); }, true));
  Button& confirm =
      frame_.button(box, "Confirm permanent deletion", [this] { tasks_.run(submit_account_deletion()); });
  box.add<Upkeep>([this, &description, &close, &confirm] {
    description.set_text(notice());
    close.set_text(services_.texts.message(deletion_.over() ? "Close" : "Cancel"));
    close.set_disabled(deletion_.busy());
    confirm.set_disabled(deletion_.busy());
    confirm.show(!deletion_.over());
    if (!deletion_.busy() && !close.ui()->focused()) close.grab_focus();
  });
  close.grab_focus();
}

// Runs on when the player goes elsewhere: what he has asked for will happen.
Task<> AccountDeletionScreen::submit_account_deletion() {
  const bool queued = co_await deletion_.confirm();
  if (queued) player_.end_session();
}

}  // namespace zrv
