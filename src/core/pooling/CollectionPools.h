#pragma once
#include <deque>
#include <unordered_set>
#include <utility>
#include <vector>

// Not used by the game yet: temporary lists and sets whose memory is reused. Get returns an empty collection, and Release returns
// it to the pool. For the main thread only.
template <class Collection> class CollectionPool {
 public:
  static Collection Get() {
    if (_items.empty()) return {};
    Collection first = std::move(_items.front());
    _items.pop_front();
    return first;
  }
  static void Release(Collection& collection) {  // leaves the caller's collection empty
    collection.clear();
    _items.push_back(std::exchange(collection, {}));
  }
  static void Clear() { _items.clear(); }  // frees the memory of all collections in the pool

 private:
  static inline std::deque<Collection> _items;
};

template <class T> using ListPool = CollectionPool<std::vector<T>>;
template <class T> using HashSetPool = CollectionPool<std::unordered_set<T>>;
