#include "client/shop/account_screen.h"

#include "base/features.h"
#include "base/text.h"
#include "client/menu/upkeep.h"
#include "client/player/player.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/text_field.h"

namespace zrv {
namespace {

constexpr int MAX_NAME = 16;
constexpr const char* REQUEST = "account";  // one for all: each leads to a page with other buttons
constexpr const char *EMAIL = "AccountEmail", *CODE = "AccountCode", *NAME = "AccountName";

}  // namespace

Task<> AccountScreen::open_account() {
  const bool known = player_.profile.has_value();
  if (!known) {  // also after a start that was broken off: nobody reads that he has nothing
    const bool connected = co_await economy_.connecting_screen("ACCOUNT");
    if (!connected) co_return;
  }
  show();
  if (known) co_await player_.refresh_profile();  // he may have paid for gold meanwhile
}

void AccountScreen::show(std::string_view next) {
  const ZrvTextCatalog& texts = services_.texts;
  Box& box = frame_.shell("ACCOUNT", economy_.wallet_and_note());
  economy_.end_with_sign_out(box);
  Label& description = frame_.description();
  description.add<Upkeep>([this, &description] { description.set_text(economy_.wallet_and_note()); });
  if (player_.signed_in()) {
    box.add<Label>("SignedIn", texts.message("Signed in as {name}", {{"name", player_.profile->name}}),
                   TextTier::section)
        .set_wrap(Wrap::words);
  } else {
    add_sign_in(box);
  }
  if (player_.signed_in() || economy_.linked_account()) add_name(box);
  if (navigator_.has("store")) frame_.button(box, "Store & gear", [this] { navigator_.open("store"); });
  add_way_back();
  if (auto* field = next.empty() ? nullptr : box.find<TextField>(next)) field->grab_focus();
}

void AccountScreen::add_sign_in(Box& box) {
  const ZrvTextCatalog& texts = services_.texts;
  box.add<Label>(
         "Introduction",
         texts.message(services_.features.brox_demo
                           ? "Sign in with email to save your Brox Points, earned gear and player name. "
                             "Your guest progress comes with you."
                           : "Sign in with your email to keep your gear, buy gold and claim a name. Your "
                             "guest progress comes with you."))
      .set_wrap(Wrap::words);
  TextField& email = economy_.economy_field(box, EMAIL, "you@example.com", economy_.account_email);
  const auto send_code = [this, &email] { tasks_.run(email_a_code(email.text())); };
  economy_.action(box, "Email me a code", send_code);
  email.hear(email.submitted, [send_code](const std::string&) { send_code(); });
  TextField& code = economy_.economy_field(box, CODE, "6-digit code");
  const auto verify_code = [this, &email, &code] {
    if (economy_.account_email.empty()) economy_.account_email = trimmed(email.text());
    tasks_.run(verify(code.text()));
  };
  economy_.action(box, "Verify code", verify_code, true);
  code.hear(code.submitted, [verify_code](const std::string&) { verify_code(); });
  Button& google = frame_.button(box, "Continue with Google (coming soon)", [] {});
  google.set_disabled(true);
  google.tooltip = google.notes.disabled_reason = texts.message("This way to sign in is not ready yet.");
}

void AccountScreen::add_name(Box& box) {
  const std::string own = player_.profile ? player_.profile->name : "";
  TextField& name = economy_.economy_field(box, NAME, "Gangster name (3–16, letters/numbers/_)", own);
  name.set_limit(MAX_NAME);
  const auto save = [this, &name] { tasks_.run(save_name(name.text())); };
  economy_.action(box, "Save name", save, true);
  name.hear(name.submitted, [save](const std::string&) { save(); });
}

Task<> AccountScreen::email_a_code(std::string address) {
  const ZrvTextCatalog& texts = services_.texts;
  economy_.account_email = trimmed(address);
  if (economy_.account_email.find('@') == std::string::npos) {
    economy_.account_note = texts.message("Enter your email address.");
    co_return show(EMAIL);
  }
  const PressGuard::Turn turn = economy_.begin_request(REQUEST);
  if (!turn) co_return;
  const FlowGuard guard = frame_.guard();
  const std::string email = economy_.account_email;
  const Outcome sent = co_await player_.carry_out(account_.email_start(email));
  economy_.take_note(sent,
                     texts.message("Code sent to {email} — it's good for 10 minutes.", {{"email", email}}));
  if (guard.still_valid()) show(sent.ok ? CODE : EMAIL);
}

Task<> AccountScreen::verify(std::string code) {
  const PressGuard::Turn turn = economy_.begin_request(REQUEST);
  if (!turn) co_return;
  const ZrvTextCatalog& texts = services_.texts;
  const FlowGuard guard = frame_.guard({.may_change_player = true});
  const Outcome verified = co_await player_.carry_out(account_.email_verify(economy_.account_email, code));
  economy_.take_note(verified, texts.message("Signed in. Now claim your name."));
  if (verified.ok) economy_.mark_linked();
  if (verified.status == 400 || verified.status == 401 || verified.status == 403)
    economy_.account_note = texts.message("Wrong or expired code.");
  if (guard.still_valid()) show(verified.ok ? NAME : CODE);
}

Task<> AccountScreen::save_name(std::string name) {
  const PressGuard::Turn turn = economy_.begin_request(REQUEST);
  if (!turn) co_return;
  const FlowGuard guard = frame_.guard();
  const Outcome claimed = co_await player_.carry_out(account_.claim_name(std::move(name)));
  const std::string own = player_.profile ? player_.profile->name : "";
  economy_.take_note(claimed, services_.texts.message("You're now {name} on the streets.", {{"name", own}}));
  if (guard.still_valid()) show(claimed.ok ? "" : NAME);
}

}  // namespace zrv
