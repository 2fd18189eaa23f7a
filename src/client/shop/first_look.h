// A preview is drawn once the device is ready for what stands in it, so that no frame waits for that. Until
// then it shows what it did before.
#pragma once

namespace zrv {

class Renderer;
class View3D;

class FirstLook {
 public:
  // Both outlive it. Without a renderer everything is seen at once.
  FirstLook(View3D& view, Renderer* renderer);

  // Something else stands there.
  void begin() { ready_ = !renderer_; }
  // In each frame. False while nobody can see the view.
  bool follow();
  bool ready() const { return ready_; }

 private:
  View3D& view_;
  Renderer* const renderer_;
  bool ready_;
};

}  // namespace zrv
