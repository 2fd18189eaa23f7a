// One of the block's sponsors at a time, with the way to its website.
#pragma once

#include <functional>
#include <string>

#include "client/services.h"
#include "engine/input/events.h"
#include "engine/ui/button.h"
#include "engine/ui/containers.h"
#include "engine/ui/pictures.h"

namespace zrv {

struct Brand;

class ZrvSponsorCard : public Panel {
 public:
  enum class Variant { card, strip };  // a strip is slimmer

  // `start`: which brand comes first; below 0 the clock decides, so that cards made together agree.
  explicit ZrvSponsorCard(const Services& services, Variant variant = Variant::card, int start = -1);
  std::string_view type_name() const override { return "ZrvSponsorCard"; }

  // Opens an address in the system's browser. To be replaced where that is another's business.
  std::function<void(const std::string& url)> open_url;

  // Null when there are no sponsors; then the card is hidden.
  const Brand* current() const;

 protected:
  void on_ready() override;

 private:
  void add_texts(Control& row);
  void add_link(Control& parts);
  void show_brand();
  void advance();
  void activate_link();
  void take_notice(WindowNotice notice);

  const Services services_;
  const Variant variant_;
  int index_;
  Picture* logo_ = nullptr;
  Label* title_ = nullptr;
  Label* slogan_ = nullptr;
  Button* link_ = nullptr;
  std::string pressed_url_;  // where the press began; it opens no other brand
  bool backgrounded_ = false;
};

}  // namespace zrv
