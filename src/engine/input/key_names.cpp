#include <array>
#include <utility>

#include "engine/input/events.h"

namespace zrv {
namespace {

// clang-format off
constexpr std::array<std::pair<int, std::string_view>, 29> NAMES{{
    {Key::space,        "Space"},        {Key::escape,     "Escape"},      {Key::enter,     "Enter"},
    {Key::tab,          "Tab"},          {Key::backspace,  "Backspace"},   {Key::insert,    "Insert"},
    {Key::remove,       "Delete"},       {Key::home,       "Home"},        {Key::end,       "End"},
    {Key::page_up,      "Page Up"},      {Key::page_down,  "Page Down"},   {Key::left,      "Left"},
    {Key::right,        "Right"},        {Key::up,         "Up"},          {Key::down,      "Down"},
    {Key::shift,        "Shift"},        {Key::ctrl,       "Ctrl"},        {Key::alt,       "Alt"},
    {Key::meta,         "Meta"},         {Key::caps_lock,  "Caps Lock"},   {Key::menu,      "Menu"},
    {Key::back,         "Back"},         {Key::volume_up,  "Volume Up"},   {Key::volume_down, "Volume Down"},
    {Key::pad_add,      "Num +"},        {Key::pad_subtract, "Num -"},     {Key::pad_multiply, "Num *"},
    {Key::pad_divide,   "Num /"},        {Key::pad_point,  "Num ."},
}};
// clang-format on

}  // namespace

std::string Key::name(int key) {
  for (const auto& [code, text] : NAMES)
    if (code == key) return std::string(text);
  if (key > ' ' && key < 127) return std::string(1, static_cast<char>(key));
  if (key >= Key::f1 && key < Key::f1 + 24) return "F" + std::to_string(key - Key::f1 + 1);
  if (key >= Key::pad_0 && key < Key::pad_0 + 10) return "Num " + std::to_string(key - Key::pad_0);
  return {};
}

}  // namespace zrv
