#include "engine/ui/canvas.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/text/letters.h"
#include "engine/ui/polygons.h"

namespace zrv {

namespace {

constexpr Vec2f WHITE_PIXEL{2.0f, 2.0f};  // in the middle of the atlas's white corner

std::uint32_t packed(const Color& color) {
  const auto part = [](float v) {
    return static_cast<std::uint32_t>(std::lround(std::clamp(v, 0.0f, 1.0f) * 255.0f));
  };
  return part(color.r) | part(color.g) << 8 | part(color.b) << 16 | part(color.a) << 24;
}

Vec2f on_circle(const Vec2f& centre, float radius, float angle) {
  return centre + radius * Vec2f{std::cos(angle), std::sin(angle)};
}

// The number of corners that makes a circle look round.
int corners_for(float radius, float scale) {
  return std::clamp(static_cast<int>(std::sqrt(radius * scale) * 5.5f), 8, 64);
}

std::vector<Vec2f> rounded(const Rect& area, float radius, float scale) {
  radius = std::min(radius, std::min(area.size.x, area.size.y) * 0.5f);
  if (radius <= 0.0f)
    return {area.at, {area.right(), area.top()}, area.at + area.size, {area.left(), area.bottom()}};
  const int steps = corners_for(radius, scale) / 4;
  const std::array<Vec2f, 4> middles{Vec2f{area.right() - radius, area.bottom() - radius},
                                     {area.left() + radius, area.bottom() - radius},
                                     {area.left() + radius, area.top() + radius},
                                     {area.right() - radius, area.top() + radius}};
  // Where a side has no straight part two corners share a point, and twice the same point has no direction.
  const auto same = [](const Vec2f& a, const Vec2f& b) { return glm::distance(a, b) < 0.01f; };
  std::vector<Vec2f> points;
  for (std::size_t corner = 0; corner < middles.size(); ++corner)
    for (int i = 0; i <= steps; ++i) {
      const float angle = (static_cast<float>(corner) + static_cast<float>(i) / static_cast<float>(steps)) *
                          Canvas::WHOLE_TURN / 4;
      const Vec2f point = on_circle(middles[corner], radius, angle);
      if (points.empty() || !same(points.back(), point)) points.push_back(point);
    }
  if (points.size() > 3 && same(points.front(), points.back())) points.pop_back();
  return points;
}

}  // namespace

Canvas::Canvas(Drawing& drawing, const Fonts& fonts, float scale)
    : drawing_(drawing), fonts_(fonts), scale_(scale) {
  drawing_.clear();
}

std::uint32_t Canvas::add(std::span<const Vec2f> points, const Color& color) {
  const auto first = static_cast<std::uint32_t>(drawing_.vertices.size());
  const std::uint32_t ink = packed(color);
  for (const Vec2f& point : points) drawing_.vertices.push_back({point, WHITE_PIXEL, ink});
  return first;
}

void Canvas::fill(std::initializer_list<std::uint32_t> triangles, const TexturePtr& texture) {
  const auto first = static_cast<std::uint32_t>(drawing_.indices.size());
  if (drawing_.runs.empty() || drawing_.runs.back().texture != texture)
    drawing_.runs.push_back({texture, first, 0});
  drawing_.runs.back().count += static_cast<std::uint32_t>(triangles.size());
  drawing_.indices.insert(drawing_.indices.end(), triangles);
}

void Canvas::quad(const Rect& area, const Rect& uv, std::uint32_t color, const TexturePtr& texture) {
  const auto first = static_cast<std::uint32_t>(drawing_.vertices.size());
  for (const Vec2f& corner : {Vec2f{0, 0}, {1, 0}, {1, 1}, {0, 1}})
    drawing_.vertices.push_back({area.at + area.size * corner, uv.at + uv.size * corner, color});
  fill({first, first + 1, first + 2, first, first + 2, first + 3}, texture);
}

void Canvas::band(std::uint32_t from, std::uint32_t to, std::size_t count, bool closed) {
  const auto points = static_cast<std::uint32_t>(count);
  for (std::uint32_t i = 0; i + (closed ? 0 : 1) < points; ++i) {
    const std::uint32_t next = (i + 1) % points;
    fill({from + i, from + next, to + next, from + i, to + next, to + i});
  }
}

// Fills the outline to half a pixel within its edge, and fades over the next one.
void Canvas::convex(std::span<const Vec2f> outline, const Color& color) {
  const float half = 0.5f / scale_;
  const std::uint32_t inner = add(offset_outline(outline, -half), color);
  const std::uint32_t outer = add(offset_outline(outline, half), color.alpha(0.0f));
  for (std::uint32_t i = 2; i < outline.size(); ++i) fill({inner, inner + i - 1, inner + i});
  band(inner, outer, outline.size(), true);
}

void Canvas::rect(const Rect& area, const Color& color) {
  quad(area, {WHITE_PIXEL, {0.0f, 0.0f}}, packed(color));
}

void Canvas::rect_outline(const Rect& area, const Color& color, float width) {
  const float half = width * 0.5f;
  const Rect out = area.grown(half), in = area.grown(-half);
  rect({out.at, {out.size.x, width}}, color);
  rect({{out.at.x, in.bottom()}, {out.size.x, width}}, color);
  rect({{out.at.x, in.top()}, {width, in.size.y}}, color);
  rect({{in.right(), in.top()}, {width, in.size.y}}, color);
}

void Canvas::box(const StyleBox& style, const Rect& area) {
  if (area.empty()) return;
  const bool bordered = style.border_width > 0.0f && style.border.a > 0.0f;
  const float radius = std::min(style.radius, std::min(area.size.x, area.size.y) * 0.5f);
  if (style.fill.a > 0.0f) {
    // The fill reaches a pixel below a solid border, or the ground would shine through between their smooth
    // edges.
    const float below = style.border.a > 0.95f ? 1.0f / scale_ : 0.0f;
    const float inset = bordered ? std::max(0.0f, style.border_width - below) : 0.0f;
    const Rect inside = area.grown(-inset);
    if (!inside.empty()) convex(rounded(inside, radius - inset, scale_), style.fill);
  }
  if (style.rim.a > 0.0f) {
    const float inset = (bordered ? style.border_width : 0.0f) + 0.5f;
    polyline(rounded(area.grown(-inset), std::max(0.0f, radius - inset), scale_), style.rim, 1.0f, true);
  }
  if (!bordered) return;
  const std::vector<Vec2f> middle = rounded(area.grown(-style.border_width * 0.5f),
                                            std::max(0.0f, radius - style.border_width * 0.5f), scale_);
  polyline(middle, style.border, style.border_width, true);
}

void Canvas::line(const Vec2f& from, const Vec2f& to, const Color& color, float width) {
  polyline(std::array{from, to}, color, width);
}

void Canvas::polyline(std::span<const Vec2f> points, const Color& color, float width, bool closed) {
  if (points.size() < 2) return;
  const float feather = 1.0f / scale_;
  const float half = std::max(width - feather, 0.0f) * 0.5f;
  const auto at = [&](float by) { return offset_line(points, by, closed); };
  const std::uint32_t left = add(at(-half), color), right = add(at(half), color);
  band(left, right, points.size(), closed);
  band(left, add(at(-half - feather), color.alpha(0.0f)), points.size(), closed);
  band(right, add(at(half + feather), color.alpha(0.0f)), points.size(), closed);
}

void Canvas::disc(const Vec2f& centre, float radius, const Color& color) {
  const int corners = corners_for(radius, scale_);
  std::vector<Vec2f> points;
  for (int i = 0; i < corners; ++i)
    points.push_back(
        on_circle(centre, radius, WHOLE_TURN * static_cast<float>(i) / static_cast<float>(corners)));
  convex(points, color);
}

void Canvas::ring(const Vec2f& centre, float radius, const Color& color, float width) {
  arc(centre, radius, 0.0f, WHOLE_TURN, color, width);
}

void Canvas::arc(const Vec2f& centre, float radius, float start, float end, const Color& color, float width) {
  const float turn = std::clamp(end - start, -WHOLE_TURN, WHOLE_TURN);
  const bool whole = std::abs(turn) >= WHOLE_TURN - 0.001f;
  const auto parts = static_cast<int>(
      std::ceil(static_cast<float>(corners_for(radius, scale_)) * std::abs(turn) / WHOLE_TURN));
  if (parts == 0) return;
  std::vector<Vec2f> points;
  for (int i = 0; i < parts + (whole ? 0 : 1); ++i)
    points.push_back(
        on_circle(centre, radius, start + turn * static_cast<float>(i) / static_cast<float>(parts)));
  polyline(points, color, width, whole);
}

void Canvas::polygon(std::span<const Vec2f> points, const Color& color) {
  const std::uint32_t edge = add(points, color);
  for (const auto& corners : cut_into_triangles(points)) {
    const auto corner = [&](std::size_t i) { return edge + static_cast<std::uint32_t>(corners[i]); };
    fill({corner(0), corner(1), corner(2)});
  }
  band(edge, add(offset_outline(points, 1.0f / scale_), color.alpha(0.0f)), points.size(), true);
}

void Canvas::picture(const TexturePtr& texture, const Rect& area, const Color& tint, const Rect& region) {
  quad(area, region, packed(tint), texture);
}

void Canvas::text(const Vec2f& point, std::string_view text, const Font& font, const Color& color,
                  const Outline& outline, Align align) {
  const float before = spare_before(align);
  const Vec2f baseline = point - Vec2f(before > 0.0f ? before * fonts_.width(font, text) : 0.0f, 0.0f);
  if (outline.width > 0.0f && outline.color.a > 0.0f)
    letters(baseline, text, font, outline.color, outline.width);
  letters(baseline, text, font, color, 0.0f);
}

void Canvas::letters(Vec2f pen, std::string_view text, const Font& font, const Color& color, float outline) {
  const std::uint32_t ink = packed(color);
  const auto places = static_cast<float>(Fonts::places(font.size * scale_));
  pen = {pen.x * scale_, std::round(pen.y * scale_)};  // in pixels
  for (std::size_t at = 0; at < text.size();) {
    const float start = std::round(pen.x * places) / places, pixel = std::floor(start);
    const Glyph* glyph = fonts_.glyph(font, next_letter(text, at), scale_, outline, start - pixel);
    if (!glyph) continue;
    const Vec2f from = (Vec2f{pixel, pen.y} + glyph->offset) / scale_;
    quad({from, glyph->region.size / scale_}, glyph->region, ink);
    pen.x += glyph->advance;
  }
}

}  // namespace zrv
