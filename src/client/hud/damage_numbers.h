// What the player loses rises from his health bar.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/clock.h"
#include "engine/ui/label.h"

namespace zrv {

class DamageNumbers : public Control {
 public:
  // They start over `bar`, right of what `health` says. Both outlive this.
  DamageNumbers(const Clock& clock, const Control& bar, const Label& health);
  std::string_view type_name() const override { return "DamageNumbers"; }

  void add_loss(int amount);
  void clear();
  std::size_t count() const { return losses_.size(); }
  float size_scale = 1.0f;  // the player's, for the HUD

 protected:
  void on_frame(double seconds) override;
  void on_draw(Canvas& canvas) override;

 private:
  struct Loss {
    std::string text;
    std::int64_t born;
  };
  float age(const Loss& loss) const;  // 0 to 1

  const Clock& clock_;
  const Control& bar_;
  const Label& health_;
  std::vector<Loss> losses_;  // oldest first, which stands on the left
};

}  // namespace zrv
