#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "core/RandomNorv.h"
#include "engine/core/Scene.h"
#include "engine/core/Transform.h"

namespace engine {
class BoxCollider;
}

// Helpers without a common theme. Tracks and races use the first two groups. The names follow several styles, but are fixed.
class DzTools {
 public:
  // ---- choices
  // Seeds the game's random generator for a piece of a track, and returns the seed of this piece. It only depends on the level and
  // the index.
  static int SetPieceSeed(int levelSeed, int pieceIndex);
  // Returns a random element. Throws std::out_of_range for an empty list.
  // seededList: numbers from 0 to 1 to use instead of random ones. The first number chooses the element, and then moves to the end
  // of that list.
  template <class T>
  static const T& getRandomElementFromList(const std::vector<T>& inList, std::vector<float>* seededList = nullptr) {
    return inList.at(RandomIndex(inList.size(), seededList));
  }
  // Returns the random element that belongs to a seed. The game's random generator then continues from this seed.
  template <class T> static const T& getRandomElementFromList(const std::vector<T>& inList, int seed) {
    RandomNorv::InitState(seed);
    return getRandomElementFromList(inList);
  }

  // ---- components
  // Returns a T of the start object or one of its ancestors, usually the nearest. But if both an object and its parent have a T,
  // that of the parent is returned. The last object to be checked is the parent of `termination`, or of the first object on
  // `layer`, if one is given.
  template <class T>
  static engine::Ref<T> findComponentInParentHeirarchy(
      engine::Ref<engine::SceneObject> start, engine::Ref<engine::SceneObject> termination, int layer = noLayer) {
    for (engine::Ref<engine::SceneObject> current = start; current; current = current->Parent()) {
      engine::Ref<T> found = current->Parent() ? current->Parent()->Get<T>() : nullptr;
      if (!found) found = current->Get<T>();
      if (found) return found;
      if (current == termination || current->layer == layer) break;
    }
    return nullptr;
  }
  // Copies the fields of a component to the destination's component of the same class, which is added if it is missing.
  template <class T> static engine::Ref<T> CopyComponent(engine::Ref<T> source, engine::Ref<engine::SceneObject> destination) {
    return CopyFieldsTo(source, destination).template As<T>();
  }

  // ---- not called by the game yet
  static std::string ToSpaceSeparatedStringFromCamelCase(std::string_view inString);  // "carSpeedMax": "Car Speed Max"
  static std::string ToUpperFromCamelCase(std::string_view inString);                 // "carSpeedMax": "CAR SPEED MAX"
  static std::string ToSentenceCase(std::string_view inString);                       // "one. two three": "One. Two three"
  static std::string ToCapitalCase(std::string_view inString);                        // "one. two three": "One. Two Three"
  static std::string buildFullTimeCodeFromSeconds(float timeVal);                     // "02:05"; at most 99 minutes
  // Returns a random key of the map, or a default one if the map is empty.
  template <class Map> static typename Map::key_type getRandomKeyFromDictionary(const Map& inDictionary) {
    std::vector<typename Map::key_type> keys;
    for (const auto& entry : inDictionary) keys.push_back(entry.first);
    return keys.empty() ? typename Map::key_type() : getRandomElementFromList(keys);
  }
  // Returns true if `wanted` is `from` or one of its ancestors below `termination`.
  static bool IsObjInParentChain(
      engine::Ref<engine::SceneObject> wanted, engine::Ref<engine::SceneObject> from, engine::Ref<engine::SceneObject> termination);
  static void recursiveLayerChange(engine::Ref<engine::Transform> inTransform, const std::string& inLayerName);
  static engine::Vector3 getChildBounds(engine::Ref<engine::Transform> t);  // size of the box around its children's positions
  // Scales a model that is seen from its side, so that its length (along z) and height fit into the frame. Its scale must be 1
  // before. Returns the centre of its box. scaleIfSmaller: also enlarges a model that is smaller than the frame.
  static engine::Vector3 Fit3DModelToFrame(
      engine::Ref<engine::SceneObject> inModel, float inWidth, float inHeight, bool scaleIfSmaller);
  // Returns true if the point is inside the box of a collider at colliderPos. Ignores the collider's rotation and scale. ignoreZ:
  // only compares x and y.
  static bool IsPointWithinBoxCollider(
      engine::Vector3 uiPoint, engine::Vector3 colliderPos, const engine::BoxCollider& collider, bool ignoreZ);
  // Returns a position on the screen in pixels from the screen's centre.
  static engine::Vector3 getCentroidalScreenPosition(engine::Vector3 inNonCentroidalPosition);

 private:
  static constexpr int noLayer = -1;  // no object is on this layer, so the search continues up to `termination` or the root
  static size_t RandomIndex(size_t count, std::vector<float>* seededList);
  static engine::Ref<engine::Component> CopyFieldsTo(
      engine::Ref<engine::Component> source, engine::Ref<engine::SceneObject> destination);
};
