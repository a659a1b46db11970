#pragma once
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"
#include "engine/core/Static.h"
#include "game/data/races/DRace.h"

enum class eLevelQuality : int;

namespace KovraEngine {

// Something that only some races need, by the path of its template.
struct SceneObjectAsset {
  std::string assetPath;
  std::vector<engine::Ref<engine::SceneObject>> persistent{};  // stand in the piece already, and show up with it
  void Declare(engine::Declaration& d);
};
struct StoryAsset : SceneObjectAsset {
  NODE_ID id = NODE_ID::A;        // the story that it belongs to
  bool disableWhenMatch = false;  // it is there in all races but those
  void Declare(engine::Declaration& d);
};

// What stands on a track piece only at some difficulty, in some stories, or at some quality. The track manager has each set
// loaded once, as it places the piece; all of it stands below this object and goes with the piece.
class TrackResources : public engine::Component {
 public:
  std::vector<StoryAsset> stories;
  std::vector<SceneObjectAsset> lowQuality, mediumQuality, highQuality;  // each quality has those of the lower ones too
  std::vector<SceneObjectAsset> difficulty;                              // from the easiest, 1, on
  std::vector<SceneObjectAsset> custom;                                  // always there

  using Assets = std::vector<const SceneObjectAsset*>;
  Assets OfStory(Row<DRace> race) const;
  Assets OfQuality(eLevelQuality quality) const;
  Assets OfDifficulty(int to, bool cumulative) const;  // cumulative: with all easier ones
  Assets OfCustom() const;

  void Load(const Assets& assets);           // at once
  engine::Routine LoadAsync(Assets assets);  // in the background, one after the other

  // How things that came in the background show up: whole, or a part in each frame.
  ENUM_IN_CLASS(Initialization, Immediate, Async, AsyncRecursive)  // the last: each part of a part by itself
  Initialization initialization = Initialization::Async;
  static engine::Static<bool> alwaysUseImmediateInitialization;  // true: all of them whole

  // ---- for whoever makes pieces
  Assets All() const;
  const SceneObjectAsset* TryGetAssetByName(const std::string& name) const;  // "FallingBridge"; none: it has no such thing
  bool Contains(const std::string& assetPath) const;
  bool ContainsPersistent(engine::Ref<engine::SceneObject> what) const;
  static engine::Ref<engine::SceneObject> LoadAsset(const SceneObjectAsset& asset);  // its template

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  engine::Ref<engine::SceneObject> Instantiate(engine::Ref<engine::SceneObject> made, const SceneObjectAsset& asset);
  engine::Routine InstantiateByParts(engine::Ref<engine::SceneObject> made, const SceneObjectAsset& asset);
};

}  // namespace KovraEngine
