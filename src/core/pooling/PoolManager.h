#pragma once
#include <optional>
#include <utility>
#include <vector>
#include "core/RandomNorv.h"

// A bag of items: Get draws one at random, and Release puts it back. A new bag is empty: fill it with Release. Each draw gives the
// game's random generator a new seed, so don't use this between draws that have to be reproducible.
template <class T> class PoolManager {
 public:
  explicit PoolManager(size_t maxCount) : maxCount(maxCount) {}  // maxCount: how many items can be free at a time
  size_t Count() const { return free.size(); }                   // items that can be drawn
  bool Release(T item) {                                         // false if the pool is full
    if (free.size() >= maxCount) return false;
    free.push_back(std::move(item));
    return true;
  }
  std::optional<T> Get() {  // empty if all items are in use
    if (free.empty()) return std::nullopt;
    std::swap(free[size_t(RandomNorv::RangeWithNewSeed(0, int(free.size())))], free.back());
    std::optional<T> item(std::move(free.back()));
    free.pop_back();
    return item;
  }

 private:
  const size_t maxCount;
  std::vector<T> free;
};
