#include "engine/window/kinds.h"

namespace zrv {
namespace {

class HeadlessWindow : public Window {
 public:
  explicit HeadlessWindow(const Options& options)
      : Window(Kind::headless), size_(options.width, options.height) {}

  News poll() override { return take_played(); }
  void present() override {}
  Vec2i size() const override { return size_; }
  void type_text(bool, const PixelRect&) override {}

 private:
  Vec2i size_;
};

}  // namespace

std::unique_ptr<Window> make_headless_window(const Window::Options& options) {
  return std::make_unique<HeadlessWindow>(options);
}

}  // namespace zrv
