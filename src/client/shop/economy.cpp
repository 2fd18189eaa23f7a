#include "client/shop/economy.h"

#include <algorithm>

#include "base/features.h"
#include "base/files.h"
#include "base/log.h"
#include "base/settings.h"
#include "client/player/player.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/text_field.h"

namespace zrv {
namespace {

constexpr const char* LINKED_FILE = "zrv-account.cfg";
constexpr int MAX_FIELD = 254;
constexpr float FIELD_HEIGHT = 56.0f;

// clang-format off
struct Refusal { std::string_view code, full, demo; };  // no text for the demo: the same
constexpr Refusal REFUSALS[] = {
  {"name_taken",           "That name is taken. Try another.", {}},
  {"name_rejected",        "That name isn't allowed. Letters, numbers and _ only, 3–16 characters.", {}},
  {"insufficient_funds",   "Not enough to buy that yet. Win matches for cash, or grab gold.",
                           "Earn more Brox Points in unranked matches to unlock this."},
  {"account_required",     "Sign in with email first so your gold stays safe.",
                           "Sign in with email to keep your earned gear."},
  {"demo_policy_mismatch", "The demo server is not ready. Practice is available while we reconnect you.", {}},
  {"demo_restricted",      "This edition supports unranked play and Brox Points upgrades.", {}},
  {"already_owned",        "You have that already.", {}},
  {"rate_limited",         "Slow down a moment, then try again.", {}},
  {"too_many_codes",       "Too many codes for this address. Use the newest one, or try again in an hour.", {}},
  {"busy",                 "Still working on the last request…", {}},
  {"wrong_date",           "By this device's date the connection can't be trusted. Check date and time.", {}},
  {"checkout_unavailable", "Checkout is unavailable right now.", {}},
  {"invalid_request",      "That didn't look right. Check it and try again.", {}},
};
// clang-format on
constexpr std::string_view UNREACHABLE = "Couldn't reach the server. Check your connection and try again.";

}  // namespace

void Economy::end_with_sign_out(Control& page) {
  page.hear(player_.signed_out, [this, &page] { page.call_later([this] { tell_signed_out(); }); });
}

void Economy::tell_signed_out() {
  account_note.clear();  // of what he has asked for as somebody else
  Box& box = frame_.shell(
      "SIGNED OUT", "You are signed out: the account was deleted, or another one signed in on this device.");
  add_way_back();
  frame_.button(box, "Go on", [this] { navigator_.open("account"); }, true).grab_focus();
}

Task<bool> Economy::connecting_screen(std::string title) {
  Box& box = frame_.shell(title, services_.texts.message("Connecting to the block…"));
  end_with_sign_out(box);
  add_way_back();
  const FlowGuard guard = frame_.guard({.controls = {NodeRef<Control>(box)}, .may_sign_in = true});
  const bool connected = co_await player_.ensure_connected();
  if (!guard.still_valid()) co_return false;
  if (!connected) box.add<Label>("Unreachable", api_error_text(player_.error_code)).set_wrap(Wrap::words);
  co_return connected;
}

std::string Economy::wallet_line() const {
  const Profile own = player_.profile.value_or(Profile());
  return services_.texts.message(
      services_.features.brox_demo ? "Brox Points {points} · Level {level}"
                                   : "Brox Points {points} · Cash {cash} · Gold {gold} · Level {level}",
      {{"points", own.brox_points}, {"cash", own.cash}, {"gold", own.gold}, {"level", own.level}});
}

std::string Economy::wallet_and_note() const {
  return account_note.empty() ? wallet_line() : wallet_line() + "\n" + account_note;
}

std::string Economy::api_error_text(std::string_view code) const {
  const auto* refusal = std::ranges::find(REFUSALS, code, &Refusal::code);
  if (refusal == std::end(REFUSALS)) return services_.texts.message(UNREACHABLE);
  const bool demo = services_.features.brox_demo && !refusal->demo.empty();
  return services_.texts.message(demo ? refusal->demo : refusal->full);
}

PressGuard::Turn Economy::begin_request(std::string what) {
  PressGuard::Turn turn = requests_.begin(std::move(what));
  if (turn) account_note = services_.texts.message("One moment…");
  return turn;
}

void Economy::take_note(const Outcome& outcome, std::string done) {
  const bool left = outcome.code == "cancelled";  // or he is somebody else now
  account_note = outcome.ok ? std::move(done) : left ? "" : api_error_text(outcome.code);
}

void Economy::take_payment_note(const Outcome& outcome, std::string done) {
  take_note(outcome, std::move(done));
  if (outcome.unclear)
    account_note = services_.texts.message(
        "Not confirmed yet: the answer got lost. Check your balance, or try again — you pay only once.");
}

std::string Economy::busy_reason() const {
  return player_.busy || requests_.taken() ? api_error_text("busy") : "";
}

void Economy::keep_off_while_busy(Button& button) {
  keep_off(button, [this] { return busy_reason(); });
}

Button& Economy::action(Control& box, std::string_view text, ScreenFrame::Action act, bool primary) {
  Button& button = frame_.button(box, text, std::move(act), primary);
  keep_off_while_busy(button);
  return button;
}

TextField& Economy::economy_field(Control& box, std::string id, std::string_view hint,
                                  std::string_view text) {
  auto& field = box.add<TextField>(std::move(id), services_.texts.message(hint));
  field.set_limit(MAX_FIELD);
  field.set_text(text);
  field.track_touch_target({0.0f, FIELD_HEIGHT});
  return field;
}

bool Economy::linked_account() const {
  const std::string player = player_.session_player_id();
  const Settings settings(services_.user_files, LINKED_FILE);
  return !player.empty() && settings.get("account", "linked_player") == player;
}

void Economy::mark_linked() {
  Settings settings(services_.user_files, LINKED_FILE);
  settings.set("account", "linked_player", player_.session_player_id());
  if (!settings.save()) log_error("zrv-account.cfg could not be written");
}

bool Economy::has_account() const {
  return player_.signed_in() || linked_account();
}

}  // namespace zrv
