#include "ui/results/RewardCardTextures.h"
#include <map>
#include "engine/core/Static.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Template.h"
#include "engine/render/Camera.h"
#include "engine/render/DeferredTexture.h"
#include "game/data/DCopy.h"
#include "game/data/cars/DCar.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "ui/results/RewardCards.h"

using namespace engine;

namespace UI {

struct Handle {
  Owned<Texture> picture;
  DCopy::eLanguage language{};  // of the words in it
  int users = 0;
};
static Static<std::map<DRewardable*, Handle>> known;
static constexpr size_t maxCached = 12;  // 1.4 MB each; exceeded only while more cards are in use

RewardCardTextures::Picture RewardCardTextures::Load(Row<DRewardable> rewardable) {
  if (!rewardable) return nullptr;
  if (known.size() >= maxCached && !known.contains(rewardable.Get())) UnloadUnused();
  Handle& handle = known[rewardable.Get()];
  if (const auto language = DCopy::Language(); !handle.picture || handle.language != language) {
    handle.picture = Render(rewardable);
    handle.language = language;
  }
  ++handle.users;
  return handle.picture.get();
}

bool RewardCardTextures::Unload(Row<DRewardable> rewardable) {
  const auto found = known.find(rewardable.Get());
  if (found == known.end()) return false;
  --found->second.users;
  return true;
}

void RewardCardTextures::UnloadImmediately(Row<DRewardable> rewardable) { known.erase(rewardable.Get()); }
void RewardCardTextures::UnloadUnused() {
  std::erase_if(known, [](auto& entry) { return entry.second.users < 1; });
}
void RewardCardTextures::UnloadAll() { known.clear(); }

// Renders the card on a canvas of its own, with a camera that renders nothing else.
Owned<Texture> RewardCardTextures::Render(Row<DRewardable> rewardable) {
  // Loads the thumbnail first: otherwise the card would be rendered without it.
  if (auto* car = dynamic_cast<DCar*>(rewardable.Get())) CarThumbs::GetPlayerCarThumb(car);
  const Ref<SceneObject> studio = SceneObject::Create("CardTextureRenderer");
  const Owned<RenderTexture> target = RenderTexture::Create(TextureSize, TextureSize);
  const Ref<Camera> camera = SceneObject::Create("Camera", studio)->Add<Camera>();
  camera->SetEnabled(false);
  camera->target = target.get();
  camera->cullingMask = 0;
  camera->clear = Camera::Clear::Colour;
  camera->background = {0, 0, 0, 0};
  const Ref<Canvas> canvas = SceneObject::Create("Canvas", studio)->Add<Canvas>();
  const Ref<SceneObject> object = Templates::Make("widgets/reward-card", canvas->object);
  const Ref<RewardCardView2D> card = object->Get<RewardCardView2D>();
  const float height = RectOf(*object).Height();
  canvas->SetCamera(camera);
  canvas->SetScaling({height, height});
  card->Bind(rewardable);
  card->ShowNamePlate(!dynamic_cast<DCar*>(rewardable.Get()));
  Canvas::UpdateAll();
  camera->Render();
  Owned<Texture> picture = KeepOnGpuOnly(target->Read());
  picture->wrap = TextureWrap::Clamp;
  picture->name = rewardable->id;
  studio->Destroy();
  return picture;
}

}  // namespace UI
