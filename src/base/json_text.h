// Writes compact JSON straight into a string, for records that are sent twenty times a second.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/math.h"

namespace zrv {

class JsonText {
 public:
  void begin_object() { open('{'); }
  void end_object() { close('}'); }
  void begin_array() { open('['); }
  void end_array() { close(']'); }

  // Keys are our own names and are written without escaping.
  void key(std::string_view name);

  void value(double v);
  void value(std::int64_t v);
  void value(int v) { value(static_cast<std::int64_t>(v)); }
  void value(bool v);
  void value(std::string_view v);
  void value(const char* v) { value(std::string_view(v)); }
  void value(const std::string& v) { value(std::string_view(v)); }
  void value(const Vec3& v);  // [x,y,z]
  void null();
  // Text that is a whole JSON value already.
  void raw(std::string_view json);

  template <class T>
  void field(std::string_view name, const T& v) {
    key(name);
    value(v);
  }

  const std::string& text() const { return text_; }
  std::string take() { return std::move(text_); }
  void clear() { text_.clear(); }

 private:
  void separate();
  void open(char c);
  void close(char c);

  std::string text_;
};

// The shortest text that reads back as the same number; whole numbers carry no point.
void append_number(std::string& out, double v);

}  // namespace zrv
