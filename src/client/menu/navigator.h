// The way between screens: they open each other by name and know nothing more of each other.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <utility>

namespace zrv {

class Navigator {
 public:
  using Builder = std::function<void()>;

  // Takes the place of an earlier screen of that name.
  void set(std::string name, Builder build) { builders_[std::move(name)] = std::move(build); }
  // Screens leave out the ways to what this program does not have.
  bool has(std::string_view name) const { return builders_.contains(name); }
  // False, with a line in the log, when there is no such screen.
  bool open(std::string_view name) const;

 private:
  std::map<std::string, Builder, std::less<>> builders_;
};

}  // namespace zrv
