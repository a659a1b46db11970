#pragma once
#include <string>
#include <vector>
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"
#include "engine/core/Static.h"
#include "game/data/races/DRace.h"

enum class eLevelQuality : int;

namespace KovraEngine {

// A template that is copied into a track piece if the race needs it, given by its path.
struct SceneObjectAsset {
  std::string assetPath;
  std::vector<engine::Ref<engine::SceneObject>> persistent{};  // inactive objects of the piece, activated together with the copy
  void Declare(engine::Declaration& d);
};

// A template that is only needed in some stories.
struct StoryAsset : SceneObjectAsset {
  NODE_ID id = NODE_ID::A;        // the story
  bool disableWhenMatch = false;  // true: present in all races except those with this story
  void Declare(engine::Declaration& d);
};

// The objects of a track piece that have templates of their own. Most of them exist only at certain difficulties, in certain
// stories, or at certain graphics qualities. The track manager loads the lists that suit the race when it places the piece. The
// copies become children of this component's object, and are removed with the piece.
class TrackResources : public engine::Component {
 public:
  std::vector<StoryAsset> stories;
  std::vector<SceneObjectAsset> lowQuality;     // present at all qualities
  std::vector<SceneObjectAsset> mediumQuality;  // present at medium and high quality
  std::vector<SceneObjectAsset> highQuality;    // present only at high quality
  std::vector<SceneObjectAsset> difficulty;     // objects for each difficulty, from the easiest
  std::vector<SceneObjectAsset> custom;         // despite its name, present in all races

  // ---- choice
  using Assets = std::vector<const SceneObjectAsset*>;
  Assets AssetsForStory(Row<DRace> race) const;
  Assets AssetsForQuality(eLevelQuality quality) const;
  // tier: 0 for no objects, 1 for the easiest. cumulative: also returns the objects of all easier tiers.
  Assets AssetsForDifficulty(int tier, bool cumulative) const;
  Assets CustomAssets() const;

  // ---- loading
  void Load(const Assets& assets);           // immediately
  engine::Routine LoadAsync(Assets assets);  // in the background, one asset after the other

  // How LoadAsync activates an object. Immediate: all parts at once; Async: one child per frame; AsyncRecursive: one descendant per
  // frame.
  ENUM_IN_CLASS(Initialization, Immediate, Async, AsyncRecursive)
  Initialization initialization = Initialization::Async;
  static engine::Static<bool> alwaysUseImmediateInitialization;  // ignores `initialization`; only the race tester sets it to false

  // ---- for tools and demos
  Assets AllAssets() const;
  // Returns the asset that lies in a folder of that name, such as "FallingBridge"; null if there is none.
  const SceneObjectAsset* TryGetAssetByName(const std::string& name) const;
  bool ContainsPersistent(engine::Ref<engine::SceneObject> sceneObject) const;
  static engine::Ref<engine::SceneObject> LoadAsset(const SceneObjectAsset& asset);  // returns the template

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

  // ---- not called by the game yet
  bool Contains(const std::string& assetPath) const;

 private:
  engine::Ref<engine::SceneObject> Instantiate(engine::Ref<engine::SceneObject> prefab, const SceneObjectAsset& asset);
  engine::Routine InstantiateByParts(engine::Ref<engine::SceneObject> prefab, const SceneObjectAsset& asset);
};

}  // namespace KovraEngine
