// What all forms for settings have in common: they say how they stand, and what the player changes acts once
// he saves it.
#pragma once

#include <string>
#include <string_view>

#include "client/services.h"
#include "engine/ui/button.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"

namespace zrv {

class SettingsForm : public VBox {
 public:
  // False when the file can't be written; then the player's changes stay.
  virtual bool commit() = 0;
  bool unsaved() const { return unsaved_; }
  Signal<> told;  // it stands differently now

 protected:
  // The services outlive the form.
  SettingsForm(std::string name, std::string_view heading, const Services& services);

  // Two columns where there is room, else one.
  struct Halves {
    VBox& first;
    VBox& second;
  };
  Halves add_halves();
  void add_save(Control& box, const std::string& name, std::string_view text);
  void add_status(Control& box);
  void tell(std::string_view status, bool unsaved);

  const Services& services_;

 private:
  Button* save_ = nullptr;
  Label* status_ = nullptr;
  bool unsaved_ = false;
};

}  // namespace zrv
