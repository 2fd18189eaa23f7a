/*
 * Turns a field, negative inside, into triangles and then cuts, colours and mirrors them.
 * surface_of() samples the field on a grid, puts one point into each cell that the surface crosses
 * and joins neighbouring points. paint() and keep() first split faces along a region's lines, so
 * that the centre of a face can speak for all of it. `faces` and `paint` run side by side, one
 * colour a face, and whatever changes one must change the other.
 */
#include "assets/lib/shell.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <map>
#include <unordered_map>

namespace zrv::assets {
namespace {

// Field values at the corners of a grid over a box.
class Grid {
 public:
  Grid(const Field& field, const Bounds& box, float cell) : low_(box.low), cell_(cell) {
    // Counts corners, one more than cells: a side of 1 with cells of 0.3 gets 5 corners and
    // reaches 1.2, past the box.
    for (int k = 0; k < 3; ++k) size_[k] = static_cast<int>(std::ceil(box.size()[k] / cell)) + 1;
    values_.resize(static_cast<std::size_t>(size_.x) * static_cast<std::size_t>(size_.y) *
                   static_cast<std::size_t>(size_.z));
    for (int z = 0; z < size_.z; z += BLOCK)
      for (int y = 0; y < size_.y; y += BLOCK)
        for (int x = 0; x < size_.x; x += BLOCK) fill({x, y, z}, field);
  }

  glm::ivec3 size() const { return size_; }
  glm::vec3 at(glm::ivec3 c) const { return low_ + glm::vec3(c) * cell_; }
  // Visits all cells that the surface can run through, leaving `margin` cells out at the low sides.
  template <class F>
  void each_cell(int margin, F visit) const {
    for (const glm::ivec3 first : near_) {
      const glm::ivec3 begin = glm::max(first, glm::ivec3(margin)), end = glm::min(first + BLOCK, size_ - 1);
      for (int z = begin.z; z < end.z; ++z)
        for (int y = begin.y; y < end.y; ++y)
          for (int x = begin.x; x < end.x; ++x) visit(glm::ivec3(x, y, z));
    }
  }
  float value(glm::ivec3 c) const { return values_[index(c)]; }
  std::size_t index(glm::ivec3 c) const {
    return (static_cast<std::size_t>(c.z) * static_cast<std::size_t>(size_.y) +
            static_cast<std::size_t>(c.y)) *
               static_cast<std::size_t>(size_.x) +
           static_cast<std::size_t>(c.x);
  }

 private:
  static constexpr int BLOCK = 6;

  // Blocks far from the surface get one value. The margin allows for fields that run ahead of metres.
  void fill(glm::ivec3 first, const Field& field) {
    const glm::ivec3 end = glm::min(first + BLOCK, size_);
    const float middle = field(at(first) + cell_ * BLOCK / 2.0f);
    // Far means more than 9 cells in value, while a block's corners lie about 5.2 cells from its
    // middle, so the surface stays out as long as the field changes by less than about 1.7 a unit.
    const bool far = std::abs(middle) > cell_ * BLOCK * 1.5f;
    if (!far) near_.push_back(first);
    for (int z = first.z; z < end.z; ++z)
      for (int y = first.y; y < end.y; ++y)
        for (int x = first.x; x < end.x; ++x) values_[index({x, y, z})] = far ? middle : field(at({x, y, z}));
  }

  std::vector<glm::ivec3> near_;
  glm::vec3 low_;
  float cell_;
  glm::ivec3 size_{0};
  std::vector<float> values_;
};

// The middle of the places where the cell's edges cross the surface; false when none does.
bool crossing(const Grid& grid, glm::ivec3 cell, glm::vec3& out) {
  glm::vec3 sum(0);
  int count = 0;
  for (int axis = 0; axis < 3; ++axis)
    for (int edge = 0; edge < 4; ++edge) {
      glm::ivec3 a = cell;
      a[(axis + 1) % 3] += edge & 1;
      a[(axis + 2) % 3] += edge >> 1;
      glm::ivec3 b = a;
      ++b[axis];
      const float va = grid.value(a), vb = grid.value(b);
      // Zero counts as outside. Past this line the two values differ, so the division below is
      // never by zero: -1 and 3 meet at 0.25 of the way.
      if ((va < 0) == (vb < 0)) continue;
      sum += glm::mix(grid.at(a), grid.at(b), va / (va - vb));
      ++count;
    }
  out = sum / static_cast<float>(std::max(count, 1));
  return count > 0;
}

void add_quad(Shell& shell, const std::array<std::uint32_t, 4>& q) {
  const auto gap = [&](std::size_t a, std::size_t b) {
    return glm::distance(shell.points[q[a]], shell.points[q[b]]);
  };
  if (gap(0, 2) < gap(1, 3)) {
    shell.faces.push_back({q[0], q[1], q[2]});
    shell.faces.push_back({q[0], q[2], q[3]});
  } else {
    shell.faces.push_back({q[0], q[1], q[3]});
    shell.faces.push_back({q[1], q[2], q[3]});
  }
}

// Splits every face that `line` runs through, so that each lies on one side.
void split(Shell& shell, const Field& line) {
  std::vector<float> value;
  for (const glm::vec3 p : shell.points) {
    const float v = line(p);
    // Snapping to the line avoids slivers beside points that almost lie on it.
    value.push_back(std::abs(v) < 1e-5f ? 0 : v);
  }
  // Shared by both faces at an edge, whichever way they walk it, so the cut leaves no crack.
  std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> made;
  const auto between = [&](std::uint32_t a, std::uint32_t b) {
    const auto [found, is_new] =
        made.try_emplace(std::minmax(a, b), static_cast<std::uint32_t>(shell.points.size()));
    if (is_new)
      shell.points.push_back(glm::mix(shell.points[a], shell.points[b], value[a] / (value[a] - value[b])));
    return found->second;
  };
  std::vector<Shell::Face> faces;
  std::vector<int> colours;
  for (std::size_t f = 0; f < shell.faces.size(); ++f) {
    // Walk around the face and collect the corners of both sides.
    std::vector<std::uint32_t> in, out;
    // Corners on the line go to both sides. With one corner inside and two outside, `in` gets 3
    // points and `out` gets 4, which makes 1 and 2 triangles; a side with fewer than 3 makes none.
    for (std::size_t k = 0; k < 3; ++k) {
      const std::uint32_t a = shell.faces[f][k], b = shell.faces[f][(k + 1) % 3];
      if (value[a] <= 0) in.push_back(a);
      if (value[a] >= 0) out.push_back(a);
      if (value[a] * value[b] < 0) {
        const std::uint32_t m = between(a, b);
        in.push_back(m), out.push_back(m);
      }
    }
    for (const auto* side : {&in, &out})
      for (std::size_t k = 2; k < side->size(); ++k) {
        // A face lying wholly on the line fills both lists and would come out twice. Indices past
        // `value` are new cut points.
        const bool on_line =
            side == &out && in.size() == 3 && out.size() == 3 &&
            std::all_of(out.begin(), out.end(), [&](auto i) { return i < value.size() && value[i] == 0; });
        if (on_line) continue;
        faces.push_back({(*side)[0], (*side)[k - 1], (*side)[k]});
        colours.push_back(shell.paint[f]);
      }
  }
  shell.faces = std::move(faces);
  shell.paint = std::move(colours);
}

glm::vec3 centre(const Shell& shell, const Shell::Face& f) {
  return (shell.points[f[0]] + shell.points[f[1]] + shell.points[f[2]]) / 3.0f;
}

}  // namespace

Shell surface_of(const Field& field, const Bounds& box, float cell) {
  const Grid grid(field, box, cell);
  Shell shell;
  std::unordered_map<std::size_t, std::uint32_t> point_of;
  grid.each_cell(0, [&](glm::ivec3 c) {
    glm::vec3 p;
    if (!crossing(grid, c, p)) return;
    point_of[grid.index(c)] = static_cast<std::uint32_t>(shell.points.size());
    // Corrects the averaged point by what the field still reads there, by no more than a cell.
    shell.points.push_back(p - slope(field, p) * std::clamp(field(p), -cell, cell));
  });
  // One quad around every grid edge that crosses the surface.
  grid.each_cell(1, [&](glm::ivec3 a) {
    for (int axis = 0; axis < 3; ++axis) {
      // The four cells around the edge sit up to one step back along u and v, which is why this
      // pass leaves out the first cell of each axis; the box needs that much room around the
      // shape.
      glm::ivec3 b = a, u(0), v(0);
      ++b[axis], ++u[(axis + 1) % 3], ++v[(axis + 2) % 3];
      const bool in = grid.value(a) < 0;
      if (in == (grid.value(b) < 0)) continue;
      std::array<std::uint32_t, 4> quad{point_of[grid.index(a - u - v)], point_of[grid.index(a - v)],
                                        point_of[grid.index(a)], point_of[grid.index(a - u)]};
      // Quads are wound for an edge that leaves the shape; one that enters it needs the other way
      // round.
      if (!in) std::swap(quad[1], quad[3]);
      add_quad(shell, quad);
    }
  });
  shell.paint.assign(shell.faces.size(), 0);
  return shell;
}

void paint(Shell& shell, const Region& where, int colour) {
  for (const Field& line : where.lines) split(shell, line);
  for (std::size_t f = 0; f < shell.faces.size(); ++f)
    if (where(centre(shell, shell.faces[f])) < 0) shell.paint[f] = colour;
}

void keep(Shell& shell, const Region& where) {
  for (const Field& line : where.lines) split(shell, line);
  // Closes the gaps in place; `kept` never overtakes `f`. Points stay, used or not, so indices
  // remain valid.
  std::size_t kept = 0;
  for (std::size_t f = 0; f < shell.faces.size(); ++f) {
    if (where(centre(shell, shell.faces[f])) >= 0) continue;
    shell.faces[kept] = shell.faces[f];
    shell.paint[kept++] = shell.paint[f];
  }
  shell.faces.resize(kept);
  shell.paint.resize(kept);
}

Shell both_sides(const Shell& half) {
  constexpr float SEAM = 2e-4f;  // points this near the middle belong to both halves
  Shell whole = half;
  std::vector<std::uint32_t> twin;
  for (std::uint32_t i = 0; i < half.points.size(); ++i) {
    glm::vec3& p = whole.points[i];
    const bool shared = std::abs(p.x) < SEAM;
    if (shared) p.x = 0;
    // Points on the middle are their own twin, which joins the halves; another, say at x = 0.3,
    // gets a new one at -0.3.
    twin.push_back(shared ? i : static_cast<std::uint32_t>(whole.points.size()));
    // `p` must not be used after this, as growing the list may move its points.
    if (!shared) whole.points.emplace_back(-half.points[i].x, half.points[i].y, half.points[i].z);
  }
  for (std::size_t f = 0; f < half.faces.size(); ++f) {
    const Shell::Face& face = half.faces[f];
    // Mirroring turns the winding round, so two corners change places.
    whole.faces.push_back({twin[face[0]], twin[face[2]], twin[face[1]]});
    whole.paint.push_back(half.paint[f]);
  }
  return whole;
}

Shell rim(const Shell& shell, const Field& shape, float depth) {
  // An edge used by a single face is on the open border.
  std::map<std::pair<std::uint32_t, std::uint32_t>, int> uses;
  for (const Shell::Face& f : shell.faces)
    for (std::size_t k = 0; k < 3; ++k) ++uses[std::minmax(f[k], f[(k + 1) % 3])];
  Shell band;
  std::map<std::uint32_t, std::uint32_t> outer;
  // Points come in pairs: the returned index is the one on the border, the next its copy moved by
  // `depth`.
  const auto pair_at = [&](std::uint32_t old) {
    const auto [found, is_new] = outer.try_emplace(old, static_cast<std::uint32_t>(band.points.size()));
    if (is_new) {
      const glm::vec3 p = shell.points[old];
      band.points.push_back(p);
      band.points.push_back(p - slope(shape, p) * depth);
    }
    return found->second;
  };
  for (std::size_t f = 0; f < shell.faces.size(); ++f)
    for (std::size_t k = 0; k < 3; ++k) {
      const std::uint32_t a = shell.faces[f][k], b = shell.faces[f][(k + 1) % 3];
      if (uses[std::minmax(a, b)] != 1) continue;
      const std::uint32_t pa = pair_at(a), pb = pair_at(b);
      // Walks the border edge from b to a, against the shell's own face, so that the band joins on
      // with the same winding.
      band.faces.push_back({pb, pa, pa + 1});
      band.faces.push_back({pb, pa + 1, pb + 1});
      band.paint.insert(band.paint.end(), 2, shell.paint[f]);
    }
  return band;
}

}  // namespace zrv::assets
