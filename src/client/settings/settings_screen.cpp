#include "client/settings/settings_screen.h"

#include <utility>

#include "base/features.h"
#include "client/device/platform.h"
#include "client/device/version.h"
#include "client/input/controller_prompts.h"
#include "client/input/input_router.h"
#include "client/input/volume_keys.h"
#include "client/menu/colors.h"
#include "client/menu/hold_back.h"
#include "client/menu/ui_theme.h"
#include "client/narrator/narrator.h"
#include "client/player/player.h"
#include "client/settings/control_settings.h"
#include "client/settings/presentation_settings.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "net/api_client.h"
#include "net/client_edition.h"
#include "net/session_store.h"

namespace zrv {
namespace {

// Forms stand on a dark ground, as the street behind them is bright in places.
Control& add_card(Control& box, const char* name) {
  auto& card = box.add<Panel>(name);
  StyleBox ground = ZrvHudWidgets::pill_style(Color{0.03f, 0.035f, 0.045f, 0.7f}, 12.0f);
  ground.margin = Vec2f(16.0f);
  card.set_style(ground);
  return card;
}

}  // namespace

std::string control_instructions(const ZrvTextCatalog& texts, const ZrvInputRouter& router) {
  using enum ZrvControllerPrompts::Action;
  const ControlLayout layout = router.prompt_layout();
  std::string all;
  const auto tell = [&](const ZrvControllerPrompts::Glyph& glyph) {
    all += (all.empty() ? "" : " · ") + texts.message(glyph.action_label) + ": " +
           texts.message(glyph.glyph_text);
  };
  for (const auto action :
       {move, look, fire, aim, reload, jump, sprint, weapon_change, interact, menu, activate, back})
    tell(ZrvControllerPrompts::get_glyph(action, layout, router.preferences, router.input()));
  for (const auto& glyph : ZrvControllerPrompts::fixed_controls(layout, router.preferences, router.input()))
    tell(glyph);
  return all;
}

std::string SettingsScreen::description() const {
  if (services_.features.web)
    return control_instructions(services_.texts, parts_.router) + "\n" +
           services_.texts.message("Browser build: production ads and optional telemetry are disabled.");
  // Before the game has connected, the account of last time lies on the disk only.
  const bool kept =
      player_.identity_persisted ||
      (!player_.session && !player_.session_store.load_session(player_.api.base_url()).is_null());
  const char* access =
      !kept ? "Guest access is not saved on this runtime. Closing the app may lose access."
      : player_.session_store.encrypted()
          ? "Guest access is encrypted on this device. Uninstalling or clearing app data loses guest "
            "recovery."
          : "Guest access is saved on this device. Uninstalling or clearing app data loses guest recovery.";
  return control_instructions(services_.texts, parts_.router) + "\n" + services_.texts.message(access) +
         "\n" + services_.texts.message("Production ads and optional telemetry are disabled.");
}

void SettingsScreen::open() {
  asked_ = false;
  const bool web = services_.features.web;
  Box& box = frame_.shell(web ? "CONTROLS & PRESENTATION" : "CONTROLS & PRIVACY", description());
  frame_.description().apply_text(TextTier::metadata);
  Control& control_card = add_card(box, "Controls");
  SettingsForm& controls = add_control_form(control_card);
  add_switches(box);
  SettingsForm& presentation =
      add_card(box, "Presentation").add<ZrvPresentationSettings>(services_, parts_.presentation);
  // The size of the buttons comes before a list of keys where there are none.
  if (parts_.router.using_touch()) control_card.move_to_index(presentation.parent()->index());
  if (parts_.add_more && !web) parts_.add_more(box);
  if (navigator_.has("delete_account") && !web) {
    Button& button = frame_.button(box, player_.signed_in() ? "Delete account" : "Delete guest account",
                                   [this] { navigator_.open("delete_account"); });
    button.set_disabled(!frame_.signed_in());
    if (button.disabled())
      button.tooltip = button.notes.disabled_reason =
          services_.texts.message("You are not signed in. Play online first.");
  }
  if (navigator_.has("check_updates") && !web)
    frame_.button(box, "Check for updates", [this] { navigator_.open("check_updates"); }).tooltip =
        services_.texts.message("You're on {stamp}.", {{"stamp", services_.version.stamp()}});
  if (navigator_.has("credits"))
    frame_.button(box, "Credits & licenses", [this] { navigator_.open("credits"); });
  add_footer(controls, presentation);
}

// Whoever has changed something sees from everywhere on the page that it wants to be saved.
void SettingsScreen::add_footer(SettingsForm& controls, SettingsForm& presentation) {
  Button& back = frame_.fixed_menu_back([this] { leave(); });
  ZrvUiTheme::emphasis(back, false);
  back.grab_focus();
  back_ = back;
  const auto save_all = [&controls, &presentation] {
    for (SettingsForm* form : {&controls, &presentation})
      if (form->unsaved()) form->commit();
  };
  Button& save = frame_.button(frame_.footer(), "Save", save_all, true);
  save.expand_x();
  save.hide();
  save_ = save;
  const auto follow = [&](SettingsForm& form) {
    form.hear(form.told, [this, &controls, &presentation, &save, &back] {
      const bool unsaved = controls.unsaved() || presentation.unsaved();
      if (!unsaved && save.has_focus()) back.grab_focus();
      if (!unsaved && std::exchange(asked_, false)) back.set_text(services_.texts.message("Back"));
      save.show(unsaved);
    });
  };
  follow(controls);
  follow(presentation);
}

// Asks once before unsaved changes are lost.
void SettingsScreen::leave() {
  if (!save_ || !save_->shown() || std::exchange(asked_, true)) {
    navigator_.open("home");
    return;
  }
  back_->set_text(services_.texts.message("Leave without saving"));
  save_->grab_focus();
  hold_back_presses(frame_.panel());  // the second click of a pair is no answer
}

SettingsForm& SettingsScreen::add_control_form(Control& box) {
  auto& form = box.add<ZrvControlSettings>(services_, parts_.router);
  form.hear(form.saved, [this] { frame_.description().set_text(description()); });
  return form;
}

// These switches act at once, and are kept.
void SettingsScreen::add_switches(Control& box) {
  const auto add = [&](const char* name, std::string_view text, bool on, std::function<void(bool)> toggled) {
    auto& toggle = box.add<Button>(name, services_.texts.message(text), Button::Form::check);
    toggle.set_wrap(Wrap::words);
    toggle.track_touch_target({0.0f, 56.0f});
    toggle.set_on_quietly(on);
    toggle.hear(toggle.toggled, std::move(toggled));
  };
  VolumeKeys& keys = parts_.volume_keys;
  if (ZrvNativeMethods::supports(services_.platform, "set_volume_capture"))
    add("VolumeButtonsToggle", "Volume buttons: Up fires · Down throws a grenade",
        keys.volume_buttons_enabled(), [&keys](bool on) { keys.set_volume_buttons(on); });
  const std::string_view heat = parts_.heat ? parts_.heat() : "Normal";
  if (!services_.features.web)
    box.add<Label>("ThermalStateLabel", services_.texts.message("Phone heat · {state}", {{"state", heat}}),
                   TextTier::metadata);
  ZrvNarrator& narrator = parts_.narrator;
  add("NarratorToggle",
      ZrvClientEdition::demo(services_.features) ? "Narrator voice (clean power-up callouts)"
                                                 : "Narrator voice (street MC hype, explicit)",
      narrator.enabled(), [&narrator](bool on) { narrator.set_enabled(on); });
  add("CleanCaptionsToggle", "Clean narrator captions", narrator.clean_captions(),
      [&narrator](bool on) { narrator.set_clean_captions(on); });
}

}  // namespace zrv
