// Models and pictures of the shipped content by logical path, each loaded once and shared. Use it from the
// main thread; what is requested ahead is read on a thread of its own, or in a browser within the calls of
// state().
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "base/resources.h"
#include "engine/resources/model.h"
#include "engine/resources/texture.h"

namespace zrv {

class Assets {
 public:
  explicit Assets(const Resources& files);
  ~Assets();

  bool exists(std::string_view path) const { return files_.exists(path); }

  // Gives the model, and waits for the file when it has not been loaded yet. Null when it is missing or
  // damaged.
  ModelPtr model(std::string_view path);
  TexturePtr texture(std::string_view path);  // repeats at its edges

  // Starts loading the file; its kind follows from the name's ending.
  void request(std::string_view path);
  enum class State { unknown, loading, ready, failed };
  State state(std::string_view path);

  // Lets go of the file. What others still hold stays with them; the next request reads it again.
  void forget(std::string_view path);

 private:
  struct Loader;
  const Resources& files_;
  std::unique_ptr<Loader> loader_;
};

}  // namespace zrv
