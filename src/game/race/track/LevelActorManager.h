#pragma once
#include <algorithm>
#include <typeindex>
#include <typeinfo>
#include <unordered_map>
#include <vector>
#include "engine/core/Scene.h"

// A level's list of special actors, so that others find them without searching the whole level. Actors are found by the class with
// which they are registered, not by its base classes. So far, only the helicopter registers itself (BlackHawk.cpp).
class LevelActorManager : public engine::Component {
 public:
  template <class T> void Register(engine::Ref<T> actor) { mActorListsByType[typeid(T)].push_back(actor); }

  template <class T> void Deregister(engine::Ref<T> actor) {
    auto& actors = mActorListsByType[typeid(T)];
    // Compares ids, since references to an actor that is being destroyed may already be null.
    const auto registered = std::ranges::find(actors, actor.Id(), &engine::Ref<Component>::Id);
    if (registered != actors.end()) actors.erase(registered);
  }

  // Returns null if there is no actor of this type.
  template <class T> engine::Ref<T> GetFirstActorOfType() const {
    const auto actors = mActorListsByType.find(typeid(T));
    if (actors == mActorListsByType.end() || actors->second.empty()) return nullptr;
    return actors->second.front().template As<T>();
  }

  // ---- not called by the game yet
  template <class T> void GetAllActorsOfType(std::vector<engine::Ref<T>>& outList) const {
    outList.clear();
    const auto actors = mActorListsByType.find(typeid(T));
    if (actors == mActorListsByType.end()) return;
    for (const auto& actor : actors->second) outList.push_back(actor.template As<T>());
  }

 private:
  std::unordered_map<std::type_index, std::vector<engine::Ref<Component>>> mActorListsByType;
};
