// The same in a browser, which has no thread to read files on: they are read between frames, once the part of
// the content has arrived that they come in.
#pragma once

#include "client/quality/visual_assets.h"

namespace zrv {

class ZrvWebVisualAssets : public ZrvVisualAssets {
 public:
  using ZrvVisualAssets::ZrvVisualAssets;

  bool at_hand(const std::string& file) override;
  Task<> wait_for(std::string file, Cancelled cancelled) override;
  void read_ahead() override;

 protected:
  Task<Result<>> read_files(Cancelled cancelled) override;

 private:
  Task<> read_all();
  bool read_on(std::size_t index);

  bool reads_ = false;
  bool read_ = false;
  double progress_ = 0.0;
  std::int64_t spent_us_ = 0;  // on the file that is being read
  Tasks tasks_;
};

}  // namespace zrv
