#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>
#include "core/RandomNorv.h"
#include "engine/core/Scene.h"
#include "engine/core/Transform.h"

namespace engine {
class BoxCollider;
}

// Helpers without a common theme: tracks use the first group, races the second. The names follow several styles, but are fixed.
class DzTools {
 public:
  // ---- choices
  // Returns the seed for a piece of a track, which only depends on the level and the index. Changes the state of the game's random
  // generator, so callers have to seed it again.
  static int SetPieceSeed(int levelSeed, int pieceIndex);
  // Returns a random element. Throws std::out_of_range for an empty list.
  template <class T> static const T& getRandomElementFromList(const std::vector<T>& inList) {
    return inList[RandomNorv::RandomIndex(inList.size())];
  }
  // Returns the random element that belongs to a seed. The game's random generator then continues from this seed.
  template <class T> static const T& getRandomElementFromList(const std::vector<T>& inList, int seed) {
    RandomNorv::InitState(seed);
    return getRandomElementFromList(inList);
  }

  // ---- components
  // Searches for a T from the start object upwards. At each object, its parent is checked first, so a T of the parent takes
  // precedence. The search ends at `termination`, or at the first object on lastLayer.
  template <class T>
  static engine::Ref<T> findComponentInParentHeirarchy(engine::Ref<engine::SceneObject> start,
      engine::Ref<engine::SceneObject> termination, std::optional<int> lastLayer = std::nullopt) {
    for (engine::Ref<engine::SceneObject> current = start; current; current = current->Parent()) {
      engine::Ref<T> found = current->Parent() ? current->Parent()->Get<T>() : nullptr;
      if (!found) found = current->Get<T>();
      if (found) return found;
      if (current == termination || current->layer == lastLayer) return nullptr;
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
  // Returns the element that the first number of seededList chooses: 0 is the first element, 1 the last. Moves this number to the
  // end of seededList, so that the next call uses the next number. If seededList is empty, the element is random.
  template <class T> static const T& getRandomElementFromList(const std::vector<T>& inList, std::vector<float>& seededList) {
    return seededList.empty() ? getRandomElementFromList(inList)
                              : inList[RandomNorv::IndexBelow(inList.size(), TakeFraction(seededList))];
  }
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
  static float TakeFraction(std::vector<float>& seededList);
  static engine::Ref<engine::Component> CopyFieldsTo(
      engine::Ref<engine::Component> source, engine::Ref<engine::SceneObject> destination);
};
