#include "engine/scene/node.h"

#include <algorithm>
#include <cassert>
#include <charconv>
#include <system_error>
#include <typeinfo>

#include "engine/scene/scene_tree.h"

namespace zrv {

Node::~Node() {
  assert(!tree_ && "take a node out of its tree before it is destroyed");
  heard_.clear();  // what the receivers use is gone already
  expire();
  while (!children_.empty()) children_.pop_back();
}

// From here on references read as null, before any destructor below runs.
void Node::expire() {
  if (life_) life_->node = nullptr;
  for (const auto& child : children_) child->expire();
}

void Node::set_name(std::string name) {
  name_ = std::move(name);
  if (parent_) make_name_unique();
}

void Node::make_name_unique() {
  if (name_.empty()) return;
  // Each sibling is looked at once: a list may have a thousand rows of one name.
  std::vector<bool> taken(parent_->children_.size() + 3);
  for (const auto& sibling : parent_->children_) {
    if (sibling.get() == this || !sibling->name_.starts_with(name_)) continue;
    const std::string_view rest = std::string_view(sibling->name_).substr(name_.size());
    std::size_t number = 1;
    const auto read = std::from_chars(rest.data(), rest.data() + rest.size(), number);
    const bool counted = read.ec == std::errc() && read.ptr == rest.data() + rest.size() && rest[0] != '0';
    if (rest.empty() || (counted && number > 1 && number < taken.size())) taken[number] = true;
  }
  if (!taken[1]) return;
  name_ += std::to_string(std::find(taken.begin() + 2, taken.end(), false) - taken.begin());
}

void Node::insert(std::unique_ptr<Node> child) {
  assert(child && !child->parent_ && child.get() != this);
  Node& added = *child;
  added.parent_ = this;
  added.make_name_unique();
  children_.push_back(std::move(child));
  on_children_changed();
  if (tree_ && !added.tree_) {
    const NodeRef<> ref(added);
    added.enter(*tree_);
    if (ref && added.tree_) added.ready();
  }
}

std::unique_ptr<Node> Node::take_out() {
  if (!parent_) return nullptr;
  if (tree_) leave();
  Node& from = *parent_;
  const auto at = std::ranges::find_if(from.children_, [this](const auto& c) { return c.get() == this; });
  std::unique_ptr<Node> self = std::move(*at);
  from.children_.erase(at);
  parent_ = nullptr;
  from.on_children_changed();
  return self;
}

void Node::move_to(Node& parent) {
  assert(parent_ && !parent.is_inside(*this));
  if (&parent == parent_) return;
  if (parent.tree_ != tree_) {
    parent.insert(take_out());
    return;
  }
  Node& from = *parent_;
  const auto at = std::ranges::find_if(from.children_, [this](const auto& c) { return c.get() == this; });
  std::unique_ptr<Node> self = std::move(*at);
  from.children_.erase(at);
  parent_ = nullptr;
  from.on_children_changed();
  parent.insert(std::move(self));
  if (tree_) tree_->order_changed();
}

void Node::move_to_index(int index) {
  if (!parent_) return;
  auto& all = parent_->children_;
  const auto from = all.begin() + this->index();
  const auto to = all.begin() + std::clamp(index, 0, static_cast<int>(all.size()) - 1);
  if (from < to) std::rotate(from, from + 1, to + 1);
  if (to < from) std::rotate(to, from, from + 1);
  parent_->on_children_changed();
  if (tree_) tree_->order_changed();
}

int Node::index() const {
  if (!parent_) return -1;
  const auto& all = parent_->children_;
  const auto at = std::ranges::find_if(all, [this](const auto& c) { return c.get() == this; });
  return static_cast<int>(at - all.begin());
}

bool Node::is_inside(const Node& ancestor) const {
  for (const Node* node = this; node; node = node->parent_)
    if (node == &ancestor) return true;
  return false;
}

// A child may add or free siblings as it comes in. Then the others have moved, so all are asked again.
template <class F>
void Node::bring_in(const F& bring) {
  for (std::size_t i = 0; i < children_.size() && tree_;) {
    Node* const child = children_[i].get();
    bring(*child);
    i = i < children_.size() && children_[i].get() == child ? i + 1 : 0;
  }
}

void Node::enter(SceneTree& tree) {
  tree_ = &tree;
  tree.entered(*this);
  on_enter();
  bring_in([&](Node& child) {
    if (!child.tree_) child.enter(tree);
  });
}

void Node::ready() {
  bring_in([](Node& child) {
    if (!child.ready_) child.ready();
  });
  if (ready_) return;
  ready_ = true;
  on_ready();
  became_ready.emit();
}

void Node::leave() {
  for (auto i = children_.size(); i-- > 0;)
    if (i < children_.size() && children_[i]->tree_) children_[i]->leave();
  on_leave();
  tree_->left(*this);
  tree_ = nullptr;
}

void Node::free_later() {
  if (freeing_) return;
  freeing_ = true;
  if (tree_) tree_->free_at_end(*this);
}

bool Node::going() const {
  for (const Node* node = this; node; node = node->parent_)
    if (node->freeing_) return true;
  return false;
}

// In the next three functions a node without a tree has left it: the press on its button also opened another
// screen.

void Node::free_after(double seconds) {
  assert(tree_ || ready_);
  if (tree_) tree_->free_after(*this, seconds);
}

void Node::call_later(std::function<void()> call) {
  assert(tree_ || ready_);
  if (tree_) tree_->later_.push_back({NodeRef<>(*this), std::move(call)});
}

void Node::call_next_frame(std::function<void()> call) {
  assert(tree_ || ready_);
  if (tree_) tree_->next_frame_.push_back({NodeRef<>(*this), std::move(call)});
}

void Node::free_now() {
  freeing_ = true;
  const std::unique_ptr<Node> self = take_out();
  assert(self && "a root belongs to somebody else");
  self->expire();
}

void Node::drop_children() {
  while (!children_.empty()) {
    std::unique_ptr<Node> child = children_.back()->take_out();
    if (tree_) tree_->dropped_.push_back(std::move(child));
  }
}

void Node::keep(Connection connection) {
  std::erase_if(heard_, [](const Connection& one) { return !one.connected(); });
  heard_.push_back(std::move(connection));
}

void Node::show(bool shown) {
  if (shown == shown_) return;
  shown_ = shown;
  on_shown(shown);
}

bool Node::on_screen() const {
  for (const Node* node = this; node; node = node->parent_)
    if (!node->shown_) return false;
  return tree_ != nullptr;
}

void Node::set_priority(int priority) {
  priority_ = priority;
  if (tree_) tree_->order_changed();
}

void Node::set_running(bool running) {
  running_ = running;
}

void Node::on_frame(double) {
  steps_ &= static_cast<std::uint8_t>(~FRAME);
}
void Node::on_tick() {
  steps_ &= static_cast<std::uint8_t>(~TICK);
}
bool Node::on_input(const InputEvent&) {
  steps_ &= static_cast<std::uint8_t>(~INPUT);
  return false;
}
bool Node::on_unhandled_input(const InputEvent&) {
  steps_ &= static_cast<std::uint8_t>(~UNHANDLED);
  return false;
}

std::unique_ptr<Node> Node::copy() const {
  std::unique_ptr<Node> made = copy_self();
  const Node& made_ref = *made;
  if (typeid(made_ref) != typeid(*this)) return nullptr;
  for (const auto& child : children_) {
    std::unique_ptr<Node> below = child->copy();
    if (!below) return nullptr;
    below->parent_ = made.get();
    made->children_.push_back(std::move(below));
  }
  return made;
}

Node* Node::at_path(std::string_view path) const {
  const auto cut = path.find('/');
  const std::string_view first = path.substr(0, cut);
  const auto child = std::ranges::find_if(children_, [&](const auto& c) { return c->name_ == first; });
  if (child == children_.end()) return nullptr;
  return cut == std::string_view::npos ? child->get() : (*child)->at_path(path.substr(cut + 1));
}

bool Node::matches(std::string_view name, std::string_view pattern) {
  std::size_t n = 0, p = 0, star = std::string_view::npos, retry = 0;
  while (n < name.size()) {
    if (p < pattern.size() && pattern[p] == '*') {
      star = p++;
      retry = n;
    } else if (p < pattern.size() && (pattern[p] == '?' || pattern[p] == name[n])) {
      ++p;
      ++n;
    } else if (star != std::string_view::npos) {
      p = star + 1;
      n = ++retry;
    } else {
      return false;
    }
  }
  while (p < pattern.size() && pattern[p] == '*') ++p;
  return p == pattern.size();
}

}  // namespace zrv
