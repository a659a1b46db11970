#pragma once
#include <algorithm>
#include <limits>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>
#include "engine/core/Clock.h"
#include "engine/core/Transform.h"

// Not used by the game yet: a k-d tree, which finds the component nearest to a position without comparing all of them.
// Call UpdatePositions after components have moved, and remove destroyed components before the next search.
template <class T> class KDTree {
 public:
  using Item = engine::Ref<T>;
  explicit KDTree(bool just2D) : just2D(just2D) {}  // just2D: ignores heights

  int Count() const { return int(nodes.size()); }
  Item operator[](int key) const { return nodes.at(key)->component; }  // items are in the order in which they were added

  void Add(Item item) {
    nodes.push_back(std::make_unique<KDNode>(KDNode{item}));
    Insert(*nodes.back());
  }
  void RemoveAt(int i) {
    if (i < 0 || i >= Count()) throw std::out_of_range("the tree has no item " + std::to_string(i));
    nodes.erase(nodes.begin() + i);
    UpdatePositions();
  }
  template <class Match> void RemoveAll(Match match) {
    std::erase_if(nodes, [&](auto& node) { return match(node->component); });
    UpdatePositions();
  }
  void Clear() {
    nodes.clear();
    root = nullptr;
  }

  void UpdatePositions() {  // rebuilds the tree from the current positions
    root = nullptr;
    for (auto& node : nodes) Insert(*node);
  }
  void UpdatePositions(float rate) {  // updates at most `rate` times per second
    if (engine::Clock::time - lastUpdate < 1 / rate) return;
    UpdatePositions();
    lastUpdate = engine::Clock::time;
  }

  Item FindClosest(engine::Vector3 position) { return Search(position, nullptr); }  // null if the tree is empty
  // Returns the components that FindClosest compares on its way. Most of them are near, but other near components may be missing.
  std::vector<Item> FindClose(engine::Vector3 position) {
    std::vector<Item> visited;
    Search(position, &visited);
    return visited;
  }

  // ---- the functions of a list
  bool IsReadOnly() const { return false; }
  void AddAll(const std::vector<Item>& items) {
    for (const Item& item : items) Add(item);
  }
  template <class Match> Item Find(Match match) const {
    for (auto& node : nodes)
      if (match(node->component)) return node->component;
    return nullptr;
  }
  template <class Match> KDTree FindAll(Match match) const {
    KDTree found(just2D);
    for (auto& node : nodes)
      if (match(node->component)) found.Add(node->component);
    return found;
  }
  template <class Match> int CountAll(Match match) const {
    return int(std::ranges::count_if(nodes, [&](auto& node) { return match(node->component); }));
  }
  std::vector<Item> ToList() const {
    std::vector<Item> list;
    for (auto& node : nodes) list.push_back(node->component);
    return list;
  }

  // ---- statistics of the latest searches, as moving averages
  float AverageSearchLength = 0;  // number of components that a search compares
  float AverageSearchDeep = 0;    // depth in the tree of the component that was found

 private:
  struct KDNode {
    Item component;
    int level = 0;            // determines the axis at which the node splits
    KDNode* left = nullptr;   // nodes below this node's coordinate
    KDNode* right = nullptr;  // nodes at or above this node's coordinate
  };
  static engine::Vector3 PositionOf(const KDNode& node) { return engine::PositionOf(*node.component); }
  float Coordinate(engine::Vector3 position, int level) const {
    if (!just2D) return position[level % 3];
    return level % 2 ? position.z : position.x;
  }
  float SqrDistance(engine::Vector3 a, engine::Vector3 b) const {
    const engine::Vector3 d = (a - b) * (a - b);
    return just2D ? d.x + d.z : d.x + d.y + d.z;
  }

  void Insert(KDNode& node) {
    node.level = 0;
    node.left = node.right = nullptr;
    const engine::Vector3 position = PositionOf(node);
    KDNode** place = &root;  // the link that will point to the node: the first empty one on its way down the tree
    while (KDNode* parent = *place) {
      const bool isLeft = Coordinate(position, parent->level) < Coordinate(PositionOf(*parent), parent->level);
      place = isLeft ? &parent->left : &parent->right;
      node.level = parent->level + 1;
    }
    *place = &node;
  }

  Item Search(engine::Vector3 position, std::vector<Item>* visited) {
    if (nodes.empty()) return nullptr;
    queue.assign(1, root);  // level by level, the nearer side first
    KDNode* best = nullptr;
    float bestDistance = std::numeric_limits<float>::max();
    for (size_t i = 0; i < queue.size(); ++i) {
      KDNode* node = queue[i];
      if (visited) visited->push_back(node->component);

      const engine::Vector3 nodePosition = PositionOf(*node);
      if (const float distance = SqrDistance(position, nodePosition); distance < bestDistance) {
        best = node;
        bestDistance = distance;
      }

      // The far side of the split can only contain a nearer component if the split itself is nearer than the best component so far.
      const float toSplit = Coordinate(nodePosition, node->level) - Coordinate(position, node->level);
      const bool isLeft = toSplit > 0;
      KDNode* near = isLeft ? node->left : node->right;
      KDNode* far = isLeft ? node->right : node->left;
      if (near) queue.push_back(near);
      if (far && toSplit * toSplit < bestDistance) queue.push_back(far);
    }

    UpdateAverage(AverageSearchLength, float(queue.size()));
    if (!best) return nullptr;  // the position isn't a number
    UpdateAverage(AverageSearchDeep, float(best->level));
    return best->component;
  }
  static void UpdateAverage(float& average, float latest) { average = (average * 99 + latest) / 100; }

  std::vector<std::unique_ptr<KDNode>> nodes;  // in the order in which they were added
  KDNode* root = nullptr;
  std::vector<KDNode*> queue;  // nodes that a search visits; a member, so that its memory is reused
  double lastUpdate = -1;      // game time in s of the last update with a rate
  bool just2D;
};
