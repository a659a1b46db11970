#pragma once
#include <initializer_list>
#include <list>
#include <stdexcept>
#include <string>
#include <string_view>
#include <tuple>
#include <unordered_map>
#include <utility>

namespace engine {

// Has the main operations of std::unordered_map, but is iterated in insertion order. Entries keep their address until erased;
// assigning to an existing key doesn't change its position.
template <class K, class V> class OrderedMap {
  using Entries = std::list<std::pair<const K, V>>;
  // Text keys are looked up by string_view, without a copy.
  using LookupKey = std::conditional_t<std::is_same_v<K, std::string>, std::string_view, K>;

 public:
  using key_type = K;
  using mapped_type = V;
  using value_type = std::pair<const K, V>;
  using iterator = typename Entries::iterator;
  using const_iterator = typename Entries::const_iterator;

  OrderedMap() = default;
  OrderedMap(std::initializer_list<value_type> list) {
    for (auto& [key, value] : list) insert_or_assign(key, value);
  }
  OrderedMap(const OrderedMap& other) {
    for (auto& [key, value] : other) insert_or_assign(key, value);
  }
  OrderedMap(OrderedMap&& other) noexcept { swap(other); }
  OrderedMap& operator=(OrderedMap other) noexcept {
    swap(other);
    return *this;
  }
  void swap(OrderedMap& other) noexcept {
    entries.swap(other.entries);
    entryByKey.swap(other.entryByKey);
  }

  iterator begin() { return entries.begin(); }
  iterator end() { return entries.end(); }
  const_iterator begin() const { return entries.begin(); }
  const_iterator end() const { return entries.end(); }
  size_t size() const { return entries.size(); }
  bool empty() const { return entries.empty(); }
  void clear() {
    entryByKey.clear();  // first, since its keys refer to those in `entries`
    entries.clear();
  }

  iterator find(const LookupKey& key) {
    auto found = entryByKey.find(key);
    return found == entryByKey.end() ? end() : found->second;
  }
  const_iterator find(const LookupKey& key) const {
    auto found = entryByKey.find(key);
    return found == entryByKey.end() ? end() : const_iterator(found->second);
  }
  bool contains(const LookupKey& key) const { return entryByKey.find(key) != entryByKey.end(); }
  V& at(const LookupKey& key) { return FindOrThrow(*this, key); }
  const V& at(const LookupKey& key) const { return FindOrThrow(*this, key); }
  V& operator[](const LookupKey& key) {
    if (auto found = find(key); found != end()) return found->second;
    entries.emplace_back(std::piecewise_construct, std::forward_as_tuple(key), std::tuple());  // a default value
    return IndexLast().second;
  }
  template <class T> void insert_or_assign(const LookupKey& key, T&& value) {
    if (auto found = find(key); found != end()) {
      found->second = std::forward<T>(value);
    } else {
      entries.emplace_back(K(key), std::forward<T>(value));
      IndexLast();
    }
  }
  bool erase(const LookupKey& key) {
    auto found = find(key);
    if (found == end()) return false;
    erase(found);
    return true;
  }
  iterator erase(iterator entry) {  // returns the next entry
    entryByKey.erase(entry->first);
    return entries.erase(entry);
  }

  // Also compares the order.
  friend bool operator==(const OrderedMap& a, const OrderedMap& b) { return a.entries == b.entries; }

 private:
  template <class M> static auto& FindOrThrow(M& map, const LookupKey& key) {
    auto found = map.find(key);
    if (found == map.end()) {
      if constexpr (std::is_same_v<K, std::string>) throw std::out_of_range("no such key: " + std::string(key));
      throw std::out_of_range("no such key");
    }
    return found->second;
  }
  value_type& IndexLast() {  // adds the last entry to entryByKey, and returns it
    entryByKey.emplace(entries.back().first, std::prev(entries.end()));
    return entries.back();
  }

  Entries entries;
  std::unordered_map<LookupKey, iterator> entryByKey;  // text keys are string_views of the keys in `entries`
};

}  // namespace engine
