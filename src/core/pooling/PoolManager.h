#pragma once
#include <optional>
#include <vector>
#include "core/RandomNorv.h"

// A bounded stock of things: hands out a free one by lot, until it comes back.
template <class T> class PoolManager {
 public:
  explicit PoolManager(size_t most) : most(most) {}
  size_t Count() const { return free.size(); }
  bool Release(T item) {  // false: there is no room for it
    if (free.size() >= most) return false;
    free.push_back(std::move(item));
    return true;
  }
  std::optional<T> Get() {  // none: all are in use
    if (free.empty()) return std::nullopt;
    std::swap(free[size_t(RandomNorv::Range(0, int(free.size()), true))], free.back());
    std::optional<T> item(std::move(free.back()));
    free.pop_back();
    return item;
  }

 private:
  const size_t most;
  std::vector<T> free;
};
