// Lies over the whole interface and waits for the key or button that the player wants for one action.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "client/services.h"
#include "client/settings/bindings.h"
#include "engine/ui/label.h"

namespace zrv {

class BindingCapture : public Control {
 public:
  // Takes the key or button, or says why not; then the player may try another one.
  using Offer = std::function<std::optional<std::string>(int code)>;

  struct Wanted {
    Binding::Group group;
    std::string caption;  // what it is for, and bound to now
    PadButton back;       // leaves menus: a short press is one like any other, a long one cancels
  };
  BindingCapture(const Services& services, Wanted wanted, Offer offer);
  std::string_view type_name() const override { return "BindingCapture"; }

  Signal<> cancelled;  // by the player

 protected:
  void on_ready() override;

 private:
  // Hears events before any control, and before they steer menus.
  bool on_input(const InputEvent& event) override;
  void on_pad_button(const InputEvent& event);
  void offer(int code);
  void cancel();

  const Services& services_;
  const Wanted wanted_;
  const Offer offer_;
  Label* status_ = nullptr;
  std::optional<std::int64_t> back_pressed_ms_;
};

}  // namespace zrv
