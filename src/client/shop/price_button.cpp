#include "client/shop/price_button.h"

#include <array>

#include "base/table.h"
#include "engine/text/text_catalog.h"

namespace zrv {
namespace {

constexpr float MARK_WIDTH = 26.0f;  // with the gap to the text
constexpr float MARK_AT = 24.0f;     // its middle, from the left
constexpr float RADIUS = 8.0f;

constexpr Table<Money, Color> COLORS{
    {Color::hex(0xc79bff), Color::hex(0x6fdc96), Color::hex(0xffc845), Color::hex(0x8cc8ff)}};

void draw_points(Canvas& canvas, const Vec2f& at, const Color& color) {
  const std::array<Vec2f, 4> diamond{at + Vec2f(0, -RADIUS), at + Vec2f(RADIUS, 0), at + Vec2f(0, RADIUS),
                                     at + Vec2f(-RADIUS, 0)};
  canvas.polygon(diamond, color);
}
// A banknote.
void draw_cash(Canvas& canvas, const Vec2f& at, const Color& color) {
  constexpr Vec2f HALF{9.0f, 6.0f};
  canvas.rect_outline({at - HALF, HALF * 2.0f}, color, 2.0f);
  canvas.disc(at, 2.5f, color);
}
void draw_coin(Canvas& canvas, const Vec2f& at, const Color& color) {
  canvas.disc(at, RADIUS * 0.6f, color);
  canvas.ring(at, RADIUS, color, 2.0f);
}
// A bank card.
void draw_card(Canvas& canvas, const Vec2f& at, const Color& color) {
  constexpr Vec2f HALF{9.0f, 6.5f};
  canvas.rect_outline({at - HALF, HALF * 2.0f}, color, 2.0f);
  canvas.rect({at - Vec2f(HALF.x, 3.0f), {HALF.x * 2.0f, 3.0f}}, color);
}

using Draw = void (*)(Canvas& canvas, const Vec2f& at, const Color& color);
constexpr Table<Money, Draw> MARKS{{draw_points, draw_cash, draw_coin, draw_card}};

}  // namespace

const Color& color_of(Money money) {
  return COLORS[money];
}

Button& mark_price(Button& button, Money money, std::string accessible_name) {
  button.set_text_color(COLORS[money]);
  button.notes.accessible_name = std::move(accessible_name);
  button.set_lead(MARK_WIDTH);
  auto& mark = button.add<Control>("PriceMark");
  mark.filter = Filter::ignore;
  mark.fill_parent();
  mark.paint = [money, &mark](Canvas& canvas) {
    MARKS[money](canvas, {MARK_AT, mark.size().y * 0.5f}, COLORS[money]);
  };
  return button;
}

Button& price_button(const Services& services, ScreenFrame& frame, Control& box, Currency currency,
                     std::int64_t price, ScreenFrame::Action action) {
  const ZrvTextCatalog& texts = services.texts;
  const auto add = [&](Money money, std::string_view text, std::string_view spoken) -> Button& {
    Button& button = frame.button(box, text, std::move(action));
    button.set_text(texts.message(text, {{"price", price}}));
    button.set_wrap(Wrap::none);
    return mark_price(button, money, texts.message(spoken, {{"price", price}}));
  };
  switch (currency) {
    case Currency::brox_points:
      return add(Money::brox_points, "{price} BP", "{price} Brox Points");
    case Currency::cash:
      return add(Money::cash, "${price}", "{price} in-game cash");
    case Currency::gold:
      break;
  }
  return add(Money::gold, "{price} gold", "{price} gold");
}

}  // namespace zrv
