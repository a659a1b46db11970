#pragma once
#include <optional>
#include <utility>
#include <vector>
#include "core/RandomNorv.h"

// A bag of items: Get draws one at random, and Release puts it back. A new bag is empty: fill it with Release. Each draw gives the
// game's random generator a new seed, so don't use this between draws that have to be reproducible.
template <class T> class PoolManager {
 public:
  explicit PoolManager(size_t capacity) : capacity(capacity) {}

  size_t Count() const { return free.size(); }  // number of items that can be drawn

  // Returns false if the bag is full.
  bool Release(T item) {
    if (free.size() >= capacity) return false;
    free.push_back(std::move(item));
    return true;
  }

  // Returns nothing if the bag is empty.
  std::optional<T> Get() {
    if (free.empty()) return std::nullopt;
    const int drawn = RandomNorv::RangeWithNewSeed(0, int(free.size()));
    std::swap(free[size_t(drawn)], free.back());
    std::optional<T> item(std::move(free.back()));
    free.pop_back();
    return item;
  }

 private:
  const size_t capacity;
  std::vector<T> free;
};
