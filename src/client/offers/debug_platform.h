// A phone's system for debug builds, as far as sharing needs one. What its sheet holds stands in sheet(); a
// window draws that and tells when the player closes it.
#pragma once

#include <optional>
#include <string>

#include "client/device/platform.h"

namespace zrv {

class DebugPlatform : public ZrvPlatform {
 public:
  struct Sheet {
    std::string picture;  // a PNG file; empty: none
    std::string text;
  };

  const std::optional<Sheet>& sheet() const { return sheet_; }
  Signal<> sheet_changed;
  void close();

  bool has_native_method(std::string_view name) const override {
    return name == "share_png" || name == "share_invite";
  }
  void share_png(const std::string& base64, const std::string& text) override;
  void share_invite(const std::string& room_code) override;

 private:
  void open(Sheet sheet);

  std::optional<Sheet> sheet_;
};

}  // namespace zrv
