// The tree that holds everything shown: 3D things, controls, and the presenters that move them. A parent owns
// its children. Nodes are plain data: building and changing a tree needs no window.
#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/signal.h"
#include "engine/scene/tags.h"

namespace zrv {

class Node;
class SceneTree;
struct InputEvent;

struct NodeLife {
  Node* node;
};

// Points at a node without keeping it alive; reads as null once the node is gone.
template <class T = Node>
class NodeRef {
 public:
  NodeRef() = default;
  NodeRef(T* node);
  NodeRef(T& node) : NodeRef(&node) {}

  T* get() const { return life_ ? static_cast<T*>(life_->node) : nullptr; }
  T* operator->() const { return get(); }
  T& operator*() const { return *get(); }
  explicit operator bool() const { return get() != nullptr; }
  bool operator==(const NodeRef&) const = default;

 private:
  friend class Node;
  std::shared_ptr<NodeLife> life_;
};

class Node {
 public:
  explicit Node(std::string name = {}) : name_(std::move(name)) {}
  virtual ~Node();
  Node& operator=(const Node&) = delete;

  // Unique among siblings: a number is appended to a name that is taken ("Facade", "Facade2").
  const std::string& name() const { return name_; }
  void set_name(std::string name);
  virtual std::string_view type_name() const { return "Node"; }
  Tags tags;

  // --- Family. Every child has one owner: its parent, or whoever took it out.
  // Adds a new child: add<Label>(arguments of its constructor). Inside a tree, on_enter and on_ready run
  // before add returns.
  template <std::derived_from<Node> T, class... Args>
  T& add(Args&&... args) {
    return adopt(std::make_unique<T>(std::forward<Args>(args)...));
  }
  template <std::derived_from<Node> T>
  T& adopt(std::unique_ptr<T> child) {
    T& added = *child;
    insert(std::move(child));
    return added;
  }
  // Takes this node out of its parent and hands it over. Null for a root.
  std::unique_ptr<Node> take_out();
  // Moves this node to another parent; on_leave and on_enter run only when that changes the tree.
  void move_to(Node& parent);
  // Moves it to another place among its siblings, clamped to the last.
  void move_to_index(int index);

  Node* parent() const { return parent_; }
  SceneTree* tree() const { return tree_; }
  int index() const;  // among the siblings; -1 without parent
  const std::vector<std::unique_ptr<Node>>& children() const { return children_; }
  bool is_inside(const Node& ancestor) const;  // also true for itself

  // --- End. Most code wants free_later: the node stays whole until the end of the frame, so that a button
  // may remove the screen it stands on. free_now must not be called from the node's own functions.
  void free_later();
  void free_after(double seconds);  // counted in frames; not before it is in a tree
  void free_now();
  // Takes all children out at once, so that nobody finds them any more and their names are free. They are
  // destroyed at the end of the frame.
  void drop_children();
  bool freeing() const { return freeing_; }
  bool going() const;  // it is freeing, or stands in something that is

  // Puts a call off to the end of this frame, before anything is freed or drawn, or to the beginning of the
  // next one. It is dropped when this node has left its tree by then. Not for constructors: use on_enter or
  // on_ready.
  void call_later(std::function<void()> call);
  void call_next_frame(std::function<void()> call);

  // --- Finding, depth first in tree order. A pattern may hold * and ?.
  // The first descendant of that name and kind.
  template <class T = Node>
  T* find(std::string_view name) const {
    T* found = nullptr;
    visit([&](Node& node) {
      if (!found && node.name() == name) found = dynamic_cast<T*>(&node);
      return !found;
    });
    return found;
  }
  // Finds a descendant by the way to it: "Layout/Actions/Cancel".
  template <class T = Node>
  T* at(std::string_view path) const {
    return dynamic_cast<T*>(at_path(path));
  }
  template <class T = Node>
  std::vector<T*> all(std::string_view pattern = "*") const {
    std::vector<T*> found;
    visit([&](Node& node) {
      if (auto* match = dynamic_cast<T*>(&node); match && matches(node.name(), pattern))
        found.push_back(match);
      return true;
    });
    return found;
  }
  // The nearest ancestor of that kind.
  template <class T>
  T* above() const {
    for (Node* node = parent_; node; node = node->parent_)
      if (auto* match = dynamic_cast<T*>(node)) return match;
    return nullptr;
  }

  // --- Connections that end with this node: `hear(button.pressed, [this] { start(); })`.
  template <class... Args, class Receiver>
  void hear(Signal<Args...>& signal, Receiver receiver) {
    keep(signal.connect(std::move(receiver)));
  }
  void keep(Connection connection);
  Signal<> became_ready;  // once, after on_ready

  // --- Visibility: the own flag, and whether all ancestors are shown too. Hidden nodes keep running.
  bool shown() const { return shown_; }
  void show(bool shown = true);
  void hide() { show(false); }
  bool on_screen() const;

  // --- Steps. A class that overrides on_frame, on_tick, on_input or on_unhandled_input (below) gets them
  // from the moment it is in a tree: parents before children, siblings in order; input goes the other way,
  // deepest first, and not to what is going. Lower priorities run first, from -100000 to 100000. Stopping
  // also silences input.
  void set_priority(int priority);
  void set_running(bool running);
  bool running() const { return running_; }

  // A copy with all children and tags; meshes, materials and clips are shared. Null when a class in it cannot
  // be copied.
  std::unique_ptr<Node> copy() const;

 protected:
  // Copies take over name, tags and flags, but no family.
  Node(const Node& other)
      : tags(other.tags),
        name_(other.name_),
        priority_(other.priority_),
        shown_(other.shown_),
        running_(other.running_) {}
  // Each class that can be copied overrides this with `return copy_as<ItsName>();`.
  virtual std::unique_ptr<Node> copy_self() const { return copy_as<Node>(); }
  template <class T>
  std::unique_ptr<Node> copy_as() const {
    return std::unique_ptr<Node>(new T(static_cast<const T&>(*this)));
  }

  virtual void on_enter() {}  // parents first
  virtual void on_ready() {}  // the first time only, after the children's
  virtual void on_leave() {}  // children first; never from the destructor of this node itself
  virtual void on_shown(bool) {}
  virtual void on_children_changed() {}

 private:
  // Override these steps, never call them: the base versions strike the node off the list of those that want
  // the step.
  virtual void on_frame(double seconds);
  virtual void on_tick();
  // True when it used the event up.
  virtual bool on_input(const InputEvent& event);
  virtual bool on_unhandled_input(const InputEvent& event);

  friend class SceneTree;
  template <class T>
  friend class NodeRef;
  enum Step : std::uint8_t { FRAME = 1, TICK = 2, INPUT = 4, UNHANDLED = 8 };

  void insert(std::unique_ptr<Node> child);
  void enter(SceneTree& tree);
  void ready();
  void leave();
  template <class F>
  void bring_in(const F& bring);
  void make_name_unique();
  void expire();
  Node* at_path(std::string_view path) const;
  static bool matches(std::string_view name, std::string_view pattern);
  // False from `see` ends the visit.
  template <class F>
  bool visit(const F& see) const {
    for (const auto& child : children_)
      if (!see(*child) || !child->visit(see)) return false;
    return true;
  }

  std::string name_;
  Node* parent_ = nullptr;
  SceneTree* tree_ = nullptr;
  std::vector<std::unique_ptr<Node>> children_;
  std::vector<Connection> heard_;
  std::shared_ptr<NodeLife> life_;
  int priority_ = 0;
  // Steps this node may want. The base versions strike themselves off, so plain nodes cost nothing.
  std::uint8_t steps_ = FRAME | TICK | INPUT | UNHANDLED;
  bool shown_ = true;
  bool running_ = true;
  bool ready_ = false;
  bool freeing_ = false;
};

template <class T>
NodeRef<T>::NodeRef(T* node) {
  if (!node) return;
  Node& base = *node;
  if (!base.life_) base.life_ = std::make_shared<NodeLife>(NodeLife{&base});
  life_ = base.life_;
}

}  // namespace zrv
