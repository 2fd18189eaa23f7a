// What the settings' forms stand on.
#pragma once

#include "base/files.h"
#include "client/input/input_router.h"
#include "client/settings/presentation_preferences.h"
#include "tests/base/temporary_folder.h"
#include "tests/client/services.h"

namespace zrv {

struct SettingsSet {
  TestServices services;
  Files& files = services.user_files;
  InputState input;
  ZrvInputRouter router{input, [] { return false; }, false};
  ZrvPresentationPreferences presentation{files};
  Screen screen{{1280, 720}};

  template <class T = Button>
  T& part(const char* name) {
    return *screen.ui.find<T>(name);
  }
  // That of the only form.
  std::string status() { return part<Label>("Status").text(); }
  // From now on every save fails.
  void break_files() { files = Files("/proc/none"); }
};

}  // namespace zrv
