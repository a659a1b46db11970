/*
 * Selects the optional objects that a race needs from a track piece's lists and copies them into
 * the piece. The AssetsFor functions return pointers into this component's own lists, so those
 * lists must not change while a result is in use, which includes the whole run of LoadAsync. Load
 * and LoadAsync turn the pointers into templates and hand them to Instantiate, which places the
 * copy below this object and switches on the persistent objects that AtCreation switched off.
 * InstantiateByParts wraps Instantiate to spread the activation over several frames.
 */
#include "game/race/track/TrackResources.h"
#include <filesystem>
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/storage/Resources.h"

using engine::Ref, engine::SceneObject;

namespace KovraEngine {

REGISTER(TrackResources);

engine::Static<bool> TrackResources::alwaysUseImmediateInitialization{true};

void SceneObjectAsset::Declare(engine::Declaration& d) {
  FIELD(assetPath);
  FIELD(persistent);
}

void StoryAsset::Declare(engine::Declaration& d) {
  SceneObjectAsset::Declare(d);
  FIELD(id);
  FIELD(disableWhenMatch);
}

void TrackResources::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(stories);
  FIELD(lowQuality);
  FIELD(mediumQuality);
  FIELD(highQuality);
  FIELD(difficulty);
  FIELD(custom);
  FIELD(initialization);
}

// The children are the persistent objects of the assets, which Instantiate activates.
void TrackResources::AtCreation() {
  for (const auto& child : object->Children()) child->SetActive(false);
}

// ---- choice

static void Append(TrackResources::Assets& assets, const std::vector<SceneObjectAsset>& list) {
  for (const SceneObjectAsset& asset : list) assets.push_back(&asset);
}

TrackResources::Assets TrackResources::AssetsForStory(Row<DRace> race) const {
  // Without a race nothing is chosen, not even the assets with disableWhenMatch.
  if (!race) return {};
  Assets assets;
  // An asset is taken if the two flags differ. A race with the story takes the assets whose
  // disableWhenMatch is false; a race without it takes those where it is true.
  for (const StoryAsset& asset : stories)
    if (race->HasStoryID(asset.id) != asset.disableWhenMatch) assets.push_back(&asset);
  return assets;
}

TrackResources::Assets TrackResources::AssetsForQuality(eLevelQuality quality) const {
  Assets assets;
  Append(assets, lowQuality);
  // The comparisons rely on the enum's values rising from Medium to High: High passes both, so its
  // result holds the low, medium and high lists in this order.
  if (quality >= eLevelQuality::Medium) Append(assets, mediumQuality);
  if (quality >= eLevelQuality::High) Append(assets, highQuality);
  return assets;
}

TrackResources::Assets TrackResources::AssetsForDifficulty(int tier, bool cumulative) const {
  // Negative tiers are raised to 0 before the cast, since as a size_t they would become huge and
  // select the whole list. With three assets, tier -1 gives 0, tier 2 gives 2 and tier 5 gives 3.
  const size_t count = std::min(size_t(std::max(tier, 0)), difficulty.size());  // number of assets up to this tier
  if (count == 0) return {};
  // Tier 2 of three returns only difficulty[1] here, and difficulty[0] and difficulty[1] below. A
  // tier beyond the list returns the last asset.
  if (!cumulative) return {&difficulty[count - 1]};
  Assets assets;
  for (size_t i = 0; i < count; ++i) assets.push_back(&difficulty[i]);
  return assets;
}

TrackResources::Assets TrackResources::CustomAssets() const {
  Assets assets;
  Append(assets, custom);
  return assets;
}

// ---- lookups

TrackResources::Assets TrackResources::AllAssets() const {
  Assets assets;
  // Append can't take this list, because a vector of StoryAsset isn't a vector of
  // SceneObjectAsset; only the single pointers convert.
  for (const StoryAsset& asset : stories) assets.push_back(&asset);
  for (const auto* list : {&lowQuality, &mediumQuality, &highQuality, &difficulty, &custom}) Append(assets, *list);
  return assets;
}

// The first match in the order of AllAssets wins, so stories come before all other lists.
template <class F> static const SceneObjectAsset* Find(const TrackResources& resources, F predicate) {
  const TrackResources::Assets assets = resources.AllAssets();
  const auto found = std::ranges::find_if(assets, predicate);
  return found == assets.end() ? nullptr : *found;
}

const SceneObjectAsset* TrackResources::TryGetAssetByName(const std::string& name) const {
  // For "Pieces/FallingBridge/Main", the parent path is "Pieces/FallingBridge" and its last part
  // "FallingBridge" is compared.
  return Find(*this, [&](auto* asset) { return std::filesystem::path(asset->assetPath).parent_path().filename() == name; });
}

bool TrackResources::ContainsPersistent(Ref<SceneObject> sceneObject) const {
  const auto hasObject = [&](const SceneObjectAsset* asset) {
    return std::ranges::find(asset->persistent, sceneObject) != asset->persistent.end();
  };
  // Null is ruled out first, because a persistent list may hold empty entries, which it would
  // match.
  return sceneObject && Find(*this, hasObject);
}

// ---- loading

Ref<SceneObject> TrackResources::LoadAsset(const SceneObjectAsset& asset) {
  return engine::Resources::Load<SceneObject>(asset.assetPath);
}

void TrackResources::Load(const Assets& assets) {
  for (const SceneObjectAsset* asset : assets) Instantiate(LoadAsset(*asset), *asset);
}

// The list is passed by value because the routine goes on after the caller's expression has ended;
// a reference to a temporary would dangle at the first wait.
engine::Routine TrackResources::LoadAsync(Assets assets) {
  const bool isImmediate = alwaysUseImmediateInitialization || initialization == Initialization::Immediate;
  for (const SceneObjectAsset* asset : assets) {
    auto load = engine::Resources::LoadAsync<SceneObject>(asset->assetPath, engine::LoadPriority::Low);
    while (!load->IsDone()) co_await engine::NextFrame();
    if (isImmediate) Instantiate(load->Result(), *asset);
    else co_await InstantiateByParts(load->Result(), *asset);
  }
}

Ref<SceneObject> TrackResources::Instantiate(Ref<SceneObject> prefab, const SceneObjectAsset& asset) {
  if (!prefab) return nullptr;
  const Ref<SceneObject> copy = prefab->Copy(object);
  engine::Transform& transform = *copy->Transform();
  // The copy gets the piece's own origin, rotation and scale, whatever the template's transform
  // says.
  transform.SetLocalPosition(engine::Vector3Zero);
  transform.SetLocalRotation(engine::Quaternion(1, 0, 0, 0));  // no rotation
  transform.SetLocalScale(engine::Vector3One);
  copy->SetActive(true);
  for (const Ref<SceneObject>& persistent : asset.persistent)
    if (persistent) persistent->SetActive(true);
  return copy;
}

// ---- gradual activation, which only the race tester uses

enum class PartDepth { Children, Descendants };

// Lists each part before its own descendants, and leaves out the object itself. If A has the child
// A1 and B follows A, the result is A, A1, B, or just A, B with Children. InstantiateByParts
// matches template and copy by these indices.
static std::vector<Ref<SceneObject>> PartsOf(SceneObject& object, PartDepth depth) {
  std::vector<Ref<SceneObject>> parts;
  for (const auto& child : object.Children()) {
    parts.push_back(child.get());
    if (depth == PartDepth::Children) continue;
    for (const Ref<SceneObject>& descendant : PartsOf(*child, depth)) parts.push_back(descendant);
  }
  return parts;
}

// Deactivates all parts, and returns for each part whether it was active.
static std::vector<bool> Deactivate(const std::vector<Ref<SceneObject>>& parts) {
  std::vector<bool> wereActive;
  for (const Ref<SceneObject>& part : parts) {
    // At full depth a parent is already off when its descendants are read, so this has to be the
    // part's own switch, independent of its parents.
    wereActive.push_back(part->IsSwitchedOn());
    part->SetActive(false);
  }
  return wereActive;
}

// Copies a template and activates the copy's parts over several frames. The template's parts are deactivated while it is copied, so
// that the copy starts without any active parts. Both have their parts in the same order.
engine::Routine TrackResources::InstantiateByParts(Ref<SceneObject> prefab, const SceneObjectAsset& asset) {
  if (!prefab) co_return;
  const PartDepth depth = initialization == Initialization::AsyncRecursive ? PartDepth::Descendants : PartDepth::Children;
  const std::vector<Ref<SceneObject>> templateParts = PartsOf(*prefab, depth);
  const std::vector<bool> wereActive = Deactivate(templateParts);
  const Ref<SceneObject> copy = Instantiate(prefab, asset);
  // The template is restored before the first wait, so other code that runs in later frames finds
  // it unchanged.
  for (size_t i = 0; i < templateParts.size(); ++i) templateParts[i]->SetActive(wereActive[i]);

  const std::vector<Ref<SceneObject>> parts = PartsOf(*copy, depth);
  for (size_t i = 0; i < std::min(parts.size(), wereActive.size()); ++i) {  // the copy may have created further parts
    // Parts that were inactive in the template stay so and cost no frame: active, inactive, active
    // takes two frames.
    if (!wereActive[i]) continue;
    if (parts[i]) parts[i]->SetActive(true);
    co_await engine::NextFrame();
  }
}

// ---- not called by the game yet

bool TrackResources::Contains(const std::string& assetPath) const {
  // An empty path is never contained, even if an asset has no path.
  return !assetPath.empty() && Find(*this, [&](auto* asset) { return asset->assetPath == assetPath; });
}

}  // namespace KovraEngine
