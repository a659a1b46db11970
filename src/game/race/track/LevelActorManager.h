#pragma once
#include <algorithm>
#include <typeindex>
#include <typeinfo>
#include <unordered_map>
#include <vector>
#include "engine/core/Scene.h"

// A level's list of special actors, so that others find them without searching the whole level. Actors are found by the class with
// which they are registered, not by its base classes. So far,
// only the helicopter registers itself (BlackHawk.cpp).
class LevelActorManager : public engine::Component {
 public:
  template <class T> void Register(engine::Ref<T> actor) { mActorListsByType[typeid(T)].push_back(actor); }
  // Compares ids, since references to an actor that is being destroyed may already be null.
  template <class T> void Deregister(engine::Ref<T> actor) {
    auto& list = mActorListsByType[typeid(T)];
    if (auto it = std::ranges::find(list, actor.Id(), &engine::Ref<Component>::Id); it != list.end()) list.erase(it);
  }
  template <class T> engine::Ref<T> GetFirstActorOfType() const {  // null if there is none
    auto found = mActorListsByType.find(typeid(T));
    return found == mActorListsByType.end() || found->second.empty() ? nullptr : found->second.front().template As<T>();
  }

  // ---- not called by the game yet
  template <class T> void GetAllActorsOfType(std::vector<engine::Ref<T>>& outList) const {
    outList.clear();
    if (auto found = mActorListsByType.find(typeid(T)); found != mActorListsByType.end())
      for (auto& actor : found->second) outList.push_back(actor.template As<T>());
  }

 private:
  std::unordered_map<std::type_index, std::vector<engine::Ref<Component>>> mActorListsByType;
};
