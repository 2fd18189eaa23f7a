// Edge collapses in the order of the damage they do, measured by sums of squared distances to the planes
// that a point once lay on.
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/mat3x3.hpp>
#include <glm/matrix.hpp>
#include <map>
#include <queue>
#include <set>

#include "assets/lib/shell.h"

namespace zrv::assets {
namespace {

// x'Ax + 2b'x + c for a sum of planes.
struct Damage {
  glm::dmat3 a{0};
  glm::dvec3 b{0};
  double c = 0;

  void add_plane(glm::dvec3 n, glm::dvec3 at, double weight) {
    const double d = -glm::dot(n, at);
    a += glm::outerProduct(n, n) * weight;
    b += n * (d * weight);
    c += d * d * weight;
  }
  Damage operator+(const Damage& o) const { return {a + o.a, b + o.b, c + o.c}; }
  double at(glm::dvec3 p) const { return glm::dot(p, a * p) + 2 * glm::dot(b, p) + c; }
};

struct Collapse {
  double cost;
  std::uint32_t keep, drop;
  glm::dvec3 to;
  std::uint32_t stamp;  // of both ends when it was weighed
  bool operator<(const Collapse& o) const { return cost > o.cost; }
};

class Simplifier {
 public:
  Simplifier(Shell& shell, const Field& detail) : shell_(shell), detail_(detail) {
    const std::size_t n = shell.points.size();
    around_.resize(n), damage_.resize(n), stamp_.resize(n), line_.resize(n);
    for (std::uint32_t f = 0; f < shell.faces.size(); ++f)
      for (const std::uint32_t p : shell.faces[f]) around_[p].push_back(f);
    alive_.assign(shell.faces.size(), true);
    left_ = shell.faces.size();
    add_planes();
    add_lines();
    for (const auto& [edge, faces] : edges_) weigh(edge.first, edge.second);
  }

  void run(std::size_t triangles) {
    while (left_ > triangles && !queue_.empty()) {
      const Collapse c = queue_.top();
      queue_.pop();
      if (c.stamp == stamp_[c.keep] + stamp_[c.drop] && !around_[c.drop].empty() &&
          !around_[c.keep].empty() && allowed(c))
        carry_out(c);
    }
    pack();
  }

 private:
  glm::dvec3 normal(std::uint32_t face) const {
    const Shell::Face& f = shell_.faces[face];
    return glm::cross(glm::dvec3(shell_.points[f[1]] - shell_.points[f[0]]),
                      glm::dvec3(shell_.points[f[2]] - shell_.points[f[0]]));
  }

  void add_planes() {
    for (std::uint32_t f = 0; f < shell_.faces.size(); ++f) {
      const glm::dvec3 n = normal(f);
      const double area = glm::length(n);
      if (area < 1e-14) continue;
      for (const std::uint32_t p : shell_.faces[f]) damage_[p].add_plane(n / area, shell_.points[p], area);
      for (std::size_t k = 0; k < 3; ++k)
        edges_[std::minmax(shell_.faces[f][k], shell_.faces[f][(k + 1) % 3])].push_back(f);
    }
  }

  // Edges with one face, or with two paints, hold their line through planes that stand on them.
  void add_lines() {
    for (const auto& [edge, faces] : edges_) {
      if (faces.size() == 2 && shell_.paint[faces[0]] == shell_.paint[faces[1]]) continue;
      const glm::dvec3 a = shell_.points[edge.first], b = shell_.points[edge.second];
      for (const std::uint32_t f : faces) {
        const glm::dvec3 n = glm::cross(normal(f), b - a);
        const double size = glm::length(n);
        if (size < 1e-14) continue;
        for (const std::uint32_t p : {edge.first, edge.second})
          damage_[p].add_plane(n / size, a, 4 * glm::dot(b - a, b - a));
      }
      line_[edge.first].insert(edge.second);
      line_[edge.second].insert(edge.first);
    }
  }

  bool on_line(std::uint32_t p) const { return !line_[p].empty(); }

  void weigh(std::uint32_t a, std::uint32_t b) {
    if (on_line(a) && on_line(b) && !line_[a].contains(b)) return;
    if (on_line(b) && !on_line(a)) std::swap(a, b);
    // Corners where lines meet or end stay where they are.
    if (line_[a].size() > 2 && line_[b].size() > 2) return;
    if (line_[b].size() > 2) std::swap(a, b);
    const Damage sum = damage_[a] + damage_[b];
    const glm::dvec3 pa = shell_.points[a], pb = shell_.points[b];
    glm::dvec3 to = pa;
    const bool free = on_line(a) == on_line(b) && line_[a].size() <= 2;
    if (free) {
      const double det = glm::determinant(sum.a);
      const glm::dvec3 best = std::abs(det) > 1e-18 ? -(glm::inverse(sum.a) * sum.b) : (pa + pb) / 2.0;
      const double gap = glm::distance(pa, pb);
      to = glm::distance(best, (pa + pb) / 2.0) < gap ? best : (pa + pb) / 2.0;
      for (const glm::dvec3 other : {pa, pb, (pa + pb) / 2.0})
        if (sum.at(other) < sum.at(to)) to = other;
    }
    const double weight = detail_ ? std::max(0.01, static_cast<double>(detail_(to))) : 1.0;
    // A little damage for length keeps triangles even on flat ground.
    const double length = glm::dot(pa - pb, pa - pb);
    const double cost = (std::max(0.0, sum.at(to)) + 1e-5 * length * length) * weight * weight;
    queue_.push({cost, a, b, to, stamp_[a] + stamp_[b]});
  }

  std::set<std::uint32_t> neighbours(std::uint32_t p) const {
    std::set<std::uint32_t> out;
    for (const std::uint32_t f : around_[p])
      for (const std::uint32_t q : shell_.faces[f])
        if (q != p) out.insert(q);
    return out;
  }

  // No face may turn over and no two sheets may grow together.
  bool allowed(const Collapse& c) const {
    const std::set<std::uint32_t> a = neighbours(c.keep), b = neighbours(c.drop);
    if (!a.contains(c.drop)) return false;
    std::size_t shared = 0, faces = 0;
    for (const std::uint32_t p : b) shared += a.contains(p);
    for (const std::uint32_t f : around_[c.drop]) faces += std::ranges::count(shell_.faces[f], c.keep) > 0;
    if (shared != faces || shared > 2) return false;
    for (const std::uint32_t end : {c.keep, c.drop})
      for (const std::uint32_t f : around_[end]) {
        const Shell::Face& face = shell_.faces[f];
        if (std::ranges::count(face, c.keep) && std::ranges::count(face, c.drop)) continue;
        std::array<glm::dvec3, 3> p;
        for (std::size_t k = 0; k < 3; ++k) p[k] = face[k] == end ? c.to : glm::dvec3(shell_.points[face[k]]);
        const glm::dvec3 now = glm::cross(p[1] - p[0], p[2] - p[0]), before = normal(f);
        if (glm::dot(now, before) < 0.2 * glm::length(now) * glm::length(before)) return false;
      }
    return true;
  }

  void carry_out(const Collapse& c) {
    shell_.points[c.keep] = c.to;
    damage_[c.keep] = damage_[c.keep] + damage_[c.drop];
    for (const std::uint32_t f : around_[c.drop]) {
      Shell::Face& face = shell_.faces[f];
      if (std::ranges::count(face, c.keep)) {
        alive_[f] = false;
        --left_;
        for (const std::uint32_t p : face)
          if (p != c.drop) std::erase(around_[p], f);
        continue;
      }
      std::ranges::replace(face, c.drop, c.keep);
      around_[c.keep].push_back(f);
    }
    around_[c.drop].clear();
    for (const std::uint32_t p : line_[c.drop]) {
      line_[p].erase(c.drop);
      if (p != c.keep) line_[p].insert(c.keep), line_[c.keep].insert(p);
    }
    line_[c.drop].clear();
    ++stamp_[c.keep];
    for (const std::uint32_t p : neighbours(c.keep)) weigh(c.keep, p);
  }

  void pack() {
    std::vector<std::uint32_t> moved(shell_.points.size(), UINT32_MAX);
    Shell out;
    for (std::size_t f = 0; f < shell_.faces.size(); ++f) {
      if (!alive_[f]) continue;
      Shell::Face face = shell_.faces[f];
      for (std::uint32_t& p : face) {
        if (moved[p] == UINT32_MAX) {
          moved[p] = static_cast<std::uint32_t>(out.points.size());
          out.points.push_back(shell_.points[p]);
        }
        p = moved[p];
      }
      out.faces.push_back(face);
      out.paint.push_back(shell_.paint[f]);
    }
    shell_ = std::move(out);
  }

  Shell& shell_;
  const Field& detail_;
  std::vector<std::vector<std::uint32_t>> around_;  // faces at each point
  std::vector<Damage> damage_;
  std::vector<std::uint32_t> stamp_;
  std::vector<std::set<std::uint32_t>> line_;  // neighbours along lines that are kept
  std::vector<bool> alive_;
  std::map<std::pair<std::uint32_t, std::uint32_t>, std::vector<std::uint32_t>> edges_;
  std::priority_queue<Collapse> queue_;
  std::size_t left_ = 0;
};

}  // namespace

void simplify(Shell& shell, std::size_t triangles, const Field& detail) {
  Simplifier(shell, detail).run(triangles);
}

}  // namespace zrv::assets
