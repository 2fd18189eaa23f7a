// Two children side by side where there is room for both, else one above the other.
#pragma once

#include <string>

#include "engine/ui/containers.h"

namespace zrv {

class Halves : public Control {
 public:
  explicit Halves(std::string name);
  std::string_view type_name() const override { return "Halves"; }

  VBox& first() { return first_; }
  VBox& second() { return second_; }

 protected:
  float content_width() const override;
  float content_height(float width) const override;
  void on_layout() override;

 private:
  // How wide each is.
  float part(float width) const;

  VBox& first_;
  VBox& second_;
};

}  // namespace zrv
