/*
 * Chooses the assets that a track piece needs for a story, quality or difficulty and puts copies
 * of them under its own object. The Of methods only collect pointers into the component's lists;
 * Load or LoadAsync then loads them, and both end in Instantiate. Those lists must stay unchanged
 * as long as a collected set is in use, or its pointers dangle.
 */
#include "race/track/TrackResources.h"
#include "boot/DQuality.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/storage/Resources.h"

using engine::Ref, engine::SceneObject;

namespace KovraEngine {

REGISTER(TrackResources);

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
}
void TrackResources::AtCreation() {
  // Switches off the children that are there at creation; copies added later are switched on by
  // Instantiate.
  for (size_t i = object->Children().size(); i-- > 0;) object->Children()[i]->SetActive(false);
}

// ---- what belongs to a race

static void Append(
    TrackResources::Assets& to, const std::vector<SceneObjectAsset>& list, size_t from = 0, size_t count = SIZE_MAX) {
  // Here count is the index to stop before, not a number of items from the start: from 2 with
  // count 3 adds just the third item. It is capped at the list's size.
  for (size_t i = from; i < std::min(list.size(), count); ++i) to.push_back(&list[i]);
}

TrackResources::Assets TrackResources::OfStory(Row<DRace> race) const {
  Assets assets;
  // The flag turns the test round: an asset with it set is taken when the race lacks the story,
  // the others when the race has it. Without a race none is taken.
  for (const StoryAsset& asset : stories)
    if (race && race->HasStoryID(asset.id) != asset.disableWhenMatch) assets.push_back(&asset);
  return assets;
}
TrackResources::Assets TrackResources::OfQuality(eLevelQuality quality) const {
  Assets assets;
  Append(assets, lowQuality);
  // Qualities add up: High takes all three lists, Medium the low and medium ones.
  if (quality >= eLevelQuality::Medium) Append(assets, mediumQuality);
  if (quality >= eLevelQuality::High) Append(assets, highQuality);
  return assets;
}
TrackResources::Assets TrackResources::OfDifficulty(int to, bool cumulative) const {
  Assets assets;
  const size_t count = std::min(size_t(std::max(to, 0)), difficulty.size());
  // With five entries, 3 gives the first three if cumulative, otherwise just the third; 9 is
  // capped to 5. Zero or less gives nothing, and the test of count keeps count - 1 from wrapping
  // round.
  Append(assets, difficulty, cumulative || !count ? 0 : count - 1, count);
  return assets;
}
TrackResources::Assets TrackResources::OfCustom() const {
  Assets assets;
  Append(assets, custom);
  return assets;
}

// ---- loading

void TrackResources::Load(const Assets& assets) {
  for (const SceneObjectAsset* asset : assets) Instantiate(engine::Resources::Load<SceneObject>(asset->assetPath), *asset);
}
// The list is taken by value because the routine outlives the call that started it. Assets load
// one after another, each placed before the next is requested.
engine::Routine TrackResources::LoadAsync(Assets assets) {
  constexpr int belowNormal = -1;
  for (const SceneObjectAsset* asset : assets) {
    auto load = engine::Resources::LoadAsync<SceneObject>(asset->assetPath, belowNormal);
    while (!load->IsDone()) co_await engine::NextFrame();
    Instantiate(load->Result(), *asset);
  }
}

void TrackResources::Instantiate(Ref<SceneObject> made, const SceneObjectAsset& asset) {
  // An asset that failed to load is skipped, and its persistent objects stay as they are.
  if (!made) return;
  engine::Transform& place = *made->Copy(object)->Transform();
  // The copy drops the pose and scale stored in the asset and sits exactly on this object; the
  // rotation is the identity, with w first.
  place.SetLocalPosition(engine::Vector3Zero);
  place.SetLocalRotation({1, 0, 0, 0});
  place.SetLocalScale(engine::Vector3One);
  place.object->SetActive(true);
  for (const Ref<SceneObject>& persistent : asset.persistent)
    if (persistent) persistent->SetActive(true);
}

}  // namespace KovraEngine
