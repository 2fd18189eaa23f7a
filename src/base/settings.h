// A settings file: sections of "key=value" lines in which every value is JSON text, so lists and
// records can be kept beside numbers and texts.
#pragma once

#include <string>
#include <string_view>

#include "base/files.h"
#include "base/json.h"

namespace zrv {

class Settings {
 public:
  // Reads the file. A missing one is empty; so is a broken one, with a line in the error log.
  Settings(Files& files, std::string name);

  // Null when absent. Check the value with the readers of json.h: people edit these files.
  const Json& get(std::string_view section, std::string_view key) const {
    return field(this->section(section), key);
  }
  // All keys of the section as one record; null when absent.
  const Json& section(std::string_view name) const { return field(values_, name); }

  // Names hold no white space, brackets, "=", ";" or "#".
  void set(std::string_view section, std::string_view key, Json value);
  void erase(std::string_view section, std::string_view key);
  void erase_section(std::string_view section);

  // Changes reach the disk only here.
  bool save();

 private:
  Files& files_;
  std::string name_;
  Json values_;
};

}  // namespace zrv
