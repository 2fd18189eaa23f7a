#include "engine/scene/scene_tree.h"

#include <algorithm>

namespace zrv {

SceneTree::SceneTree() : root_(std::make_unique<Node>("Root")) {
  root_->enter(*this);
}

SceneTree::~SceneTree() {
  root_->leave();
}

void SceneTree::follow(MainLoop& loop) {
  loop_.push_back(loop.tick.connect([this] { tick(); }));
  loop_.push_back(loop.frame.connect([this](double seconds) { frame(seconds); }));
  // Drawing comes right after the deferred calls, which may still use what is marked.
  loop_.push_back(loop.draw.connect([this] { free_marked(); }));
}

void SceneTree::entered(Node& node) {
  stale_ = true;
  if (node.freeing_) marked_.emplace_back(node);
  node_entered.emit(&node);
}

void SceneTree::left(Node& node) {
  stale_ = true;
  node_left.emit(&node);
}

const SceneTree::Order& SceneTree::order() {
  if (!stale_) return order_;
  stale_ = false;
  std::vector<NodeRef<>> made;
  root_->visit([&](Node& node) {
    if (node.steps_ != 0) made.emplace_back(node);
    return true;
  });
  std::ranges::stable_sort(made, {}, [](const NodeRef<>& node) { return node->priority_; });
  order_ = std::make_shared<const std::vector<NodeRef<>>>(std::move(made));
  return order_;
}

template <class F>
void SceneTree::step(std::uint8_t kind, const F& call) {
  // The list is held, as the steps may change the tree. Who comes in now starts with the next step.
  const Order now = order();
  for (const NodeRef<>& node : *now)
    if (node && node->tree_ == this && node->running_ && (node->steps_ & kind) != 0) call(*node);
}

template <class F>
bool SceneTree::offer(std::uint8_t kind, const F& call) {
  const Order now = order();
  return std::any_of(now->rbegin(), now->rend(), [&](const NodeRef<>& node) {
    return node && node->tree_ == this && node->running_ && (node->steps_ & kind) != 0 && !node->going() &&
           call(*node);
  });
}

bool SceneTree::input(const InputEvent& event) {
  const bool used_up = offer(Node::INPUT, [&](Node& node) { return node.on_input(event); });
  return (controls && controls(event, used_up)) || used_up ||
         offer(Node::UNHANDLED, [&](Node& node) { return node.on_unhandled_input(event); });
}

void SceneTree::tick() {
  step(Node::TICK, [](Node& node) { node.on_tick(); });
}

bool SceneTree::stands(const Node& node) const {
  return std::ranges::any_of(still, [&](const NodeRef<>& top) { return top && node.is_inside(*top); });
}

void SceneTree::frame(double seconds) {
  run(next_frame_);
  const auto time = [&](const Node& node) { return still.empty() || !stands(node) ? seconds : 0.0; };
  step(Node::FRAME, [&](Node& node) { node.on_frame(time(node)); });
  for (Timed& timed : timed_) {
    if (!std::exchange(timed.fresh, false) && timed.node) timed.seconds -= time(*timed.node);
    if (timed.seconds <= 0.0 && timed.node) timed.node->free_later();
  }
  std::erase_if(timed_, [](const Timed& timed) { return timed.seconds <= 0.0 || !timed.node; });
}

void SceneTree::run(std::vector<Call>& calls) {
  const std::vector<Call> now = std::exchange(calls, {});
  for (const Call& one : now)
    if (one.node && one.node->tree_ == this) one.call();
}

void SceneTree::call_put_off() {
  run(later_);
}

void SceneTree::free_marked() {
  while (has_put_off()) call_put_off();
  while (!marked_.empty()) {
    const std::vector<NodeRef<>> now = std::exchange(marked_, {});
    for (const NodeRef<>& node : now)
      if (node && node->tree_ == this) node->free_now();
  }
  // Their destructors may drop more.
  while (!dropped_.empty()) const auto gone = std::exchange(dropped_, {});
}

}  // namespace zrv
