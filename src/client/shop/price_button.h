// Buttons that cost something. Mark, colour and spoken name tell the purses apart, and all of them from real
// money: "$2500" are won on the street, "$9.99" are not.
#pragma once

#include <cstdint>
#include <string>

#include "client/menu/screen_frame.h"
#include "client/player/store_records.h"

namespace zrv {

enum class Money : std::uint8_t { brox_points, cash, gold, real };
constexpr std::size_t rows_of(Money) {
  return static_cast<std::size_t>(Money::real) + 1;
}
const Color& color_of(Money money);

// Makes a price of any button.
Button& mark_price(Button& button, Money money, std::string accessible_name);
// "1500 BP", "$2500" or "60 gold".
Button& price_button(const Services& services, ScreenFrame& frame, Control& box, Currency currency,
                     std::int64_t price, ScreenFrame::Action action);

}  // namespace zrv
