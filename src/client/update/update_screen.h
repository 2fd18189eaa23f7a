// "UPDATE": how far a newer version is, and what the player can do about it.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "client/menu/menu_screen.h"
#include "client/update/update_flow.h"

namespace zrv {

class UpdateScreen : MenuScreen {
 public:
  // Opens an address in the system's browser.
  using Browser = std::function<bool(const std::string& url)>;
  // All of it outlives the screen.
  UpdateScreen(const ScreenKit& kit, ZrvUpdateFlow& flow, const ZrvUpdateDownloader& downloader,
               Browser browser);

  void open();
  // From the settings: asks anew.
  void check_now();

 private:
  std::string subtitle() const;
  void add_news(Box& box);
  void add_state(Box& box);
  void add_download(Box& box, std::string_view text);
  void add_progress(Box& box);
  void add_error(Box& box);
  Button& button(Box& box, const char* name, std::string_view text, ScreenFrame::Action action,
                 bool primary = false);
  void note(Box& box, const char* name, std::string_view text);

  ZrvUpdateFlow& flow_;
  const ZrvUpdateDownloader& downloader_;
  const Browser browser_;
  NodeRef<Control> page_;  // gone as soon as another screen is shown
  Connection changes_;
};

}  // namespace zrv
