// Reads a model bit by bit, for programs that have no thread for it.
#pragma once

#include <memory>
#include <string>

#include "engine/resources/model.h"

namespace zrv {

class Resources;

class ModelReader {
 public:
  // The same file as for `read_model`. `files` has the pictures that it only names; without them it does
  // without those. Both outlive the reader.
  ModelReader(std::string file, std::string name, KnownPictures& pictures, const Resources* files = nullptr);
  ~ModelReader();
  ModelReader(const ModelReader&) = delete;
  ModelReader& operator=(const ModelReader&) = delete;

  // Reads on for some milliseconds; false when nothing is left.
  bool read_on();
  // Hands the model over, once it is read. Null when the file is damaged.
  ModelPtr model();

 private:
  struct Work;
  const std::string name_;
  std::unique_ptr<Work> work_;
};

}  // namespace zrv
