#include "engine/resources/assets.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <thread>
#include <tuple>
#include <utility>

#include "engine/resources/model_reader.h"

namespace zrv {
namespace {

#ifdef __EMSCRIPTEN__
constexpr bool THREADED = false;
#else
constexpr bool THREADED = true;
#endif

bool is_picture(std::string_view path) {
  return path.ends_with(".png") || path.ends_with(".jpg") || path.ends_with(".jpeg") ||
         path.ends_with(".webp");
}

}  // namespace

struct Assets::Loader {
  struct Item {
    State state = State::unknown;
    ModelPtr model;
    TexturePtr texture;
  };

  explicit Loader(const Resources& where) : files(where) {}
  ~Loader() {
    {
      const std::lock_guard lock(mutex);
      stopping = true;
    }
    changed.notify_all();
    if (thread.joinable()) thread.join();
  }

  // The thread reads outside the lock and stores inside.
  Item read(const std::string& path) {
    Item item;
    auto file = files.read(path);
    if (file && is_picture(path)) {
      item.texture = pictures.read({reinterpret_cast<const std::uint8_t*>(file->data()), file->size()}, path);
    } else if (file) {
      ModelReader reader(std::move(*file), path, pictures, &files);
      while (reader.read_on()) {
      }
      item.model = reader.model();
    }
    item.state = item.model || item.texture ? State::ready : State::failed;
    return item;
  }

  void load_next(std::unique_lock<std::mutex>& lock) {
    const std::string path = queue.front();
    queue.pop_front();
    lock.unlock();
    Item item = read(path);
    lock.lock();
    // Stores the item, unless it was forgotten on the way.
    if (const auto at = items.find(path); at != items.end()) at->second = std::move(item);
    changed.notify_all();
  }

  // Reads some of the first file that somebody waits for, where there is no thread.
  void read_piece(std::unique_lock<std::mutex>& lock) {
    const std::string path = queue.front();
    if (!reading || reading->first != path) {
      auto file = is_picture(path) ? std::nullopt : files.read(path);
      if (!file) return load_next(lock);
      reading.emplace(std::piecewise_construct, std::forward_as_tuple(path),
                      std::forward_as_tuple(std::move(*file), path, pictures, &files));
    }
    if (reading->second.read_on()) return;
    queue.pop_front();
    Item& item = items[path];
    item.model = reading->second.model();
    item.state = item.model ? State::ready : State::failed;
    reading.reset();
  }

  void run() {
    std::unique_lock lock(mutex);
    while (true) {
      changed.wait(lock, [this] { return stopping || !queue.empty(); });
      if (stopping) return;
      load_next(lock);
    }
  }

  Item& wanted(const std::string& path) {
    const auto [at, is_new] = items.try_emplace(path);
    if (is_new) {
      at->second.state = State::loading;
      queue.push_back(at->first);
      if (THREADED && !thread.joinable()) thread = std::thread([this] { run(); });
      changed.notify_all();
    }
    return at->second;
  }

  // Gives the loaded item. A file that somebody waits for goes to the head of the queue.
  Item wait(const std::string& path) {
    std::unique_lock lock(mutex);
    wanted(path);
    if (const auto at = std::ranges::find(queue, path); at != queue.end()) {
      std::rotate(queue.begin(), at, at + 1);
      if (!THREADED) load_next(lock);
    }
    changed.wait(lock, [&] { return items.find(path)->second.state != State::loading; });
    return items.find(path)->second;
  }

  const Resources& files;
  std::mutex mutex;
  std::condition_variable changed;
  std::map<std::string, Item, std::less<>> items;
  std::deque<std::string> queue;
  KnownPictures pictures;                                            // of the thread that reads
  std::optional<std::pair<const std::string, ModelReader>> reading;  // a model, in pieces
  std::thread thread;
  bool stopping = false;
};

Assets::Assets(const Resources& files) : files_(files), loader_(std::make_unique<Loader>(files)) {}
Assets::~Assets() = default;

ModelPtr Assets::model(std::string_view path) {
  return exists(path) ? loader_->wait(Resources::shipped_name(path)).model : nullptr;
}

TexturePtr Assets::texture(std::string_view path) {
  return exists(path) ? loader_->wait(Resources::shipped_name(path)).texture : nullptr;
}

void Assets::request(std::string_view path) {
  const std::lock_guard lock(loader_->mutex);
  loader_->wanted(Resources::shipped_name(path));
}

Assets::State Assets::state(std::string_view path) {
  std::unique_lock lock(loader_->mutex);
  const auto at = loader_->items.find(Resources::shipped_name(path));
  if (at == loader_->items.end()) return State::unknown;
  if (!THREADED && !loader_->queue.empty()) loader_->read_piece(lock);
  return at->second.state;
}

void Assets::forget(std::string_view path) {
  const std::string name = Resources::shipped_name(path);
  const std::lock_guard lock(loader_->mutex);
  if (const auto at = loader_->items.find(name); at != loader_->items.end()) loader_->items.erase(at);
  std::erase(loader_->queue, name);
}

}  // namespace zrv
