// Lets the player choose one of his pictures, in the file dialogue of his desktop.
#pragma once

#include <optional>
#include <string>

#include "base/features.h"

namespace zrv {

class PhotoPicker {
 public:
  PhotoPicker() = default;
  PhotoPicker(const PhotoPicker&) = delete;
  PhotoPicker& operator=(const PhotoPicker&) = delete;
  ~PhotoPicker() { close(); }

  // False when the device has no such dialogue. One at a time: a second call changes nothing.
  bool open(const Features& features);
  // To be asked in each frame: the file, or an empty text when he has chosen none. Nothing while he chooses.
  std::optional<std::string> answer();

 private:
  void close();

  int process_ = -1;
  int output_ = -1;  // what it writes, without waiting
  std::string written_;
};

}  // namespace zrv
