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

struct CachedCard {
  Owned<Texture> texture;       // null if the card has to be rendered again
  DCopy::eLanguage language{};  // language of the texts on the card
  int referenceCount = 0;
};
static Static<std::map<DRewardable*, CachedCard>> cachedCards;

// ---- rendering

// Adds a disabled camera, which renders only on request, and nothing but the canvas.
static Ref<Camera> AddCardCamera(Ref<SceneObject> root, RenderTexture& target) {
  const Ref<Camera> camera = SceneObject::Create("Camera", root)->Add<Camera>();
  camera->SetEnabled(false);
  camera->target = &target;
  camera->cullingMask = 0;
  camera->clear = Camera::Clear::Color;
  camera->background = {0, 0, 0, 0};
  return camera;
}

static Owned<Texture> RenderCard(Row<DRewardable> rewardable) {
  const Row<DCar> car = dynamic_cast<DCar*>(rewardable.Get());
  if (car) CarThumbs::GetPlayerCarThumb(car);  // waits for the thumbnail: otherwise the card would be rendered without it

  const Ref<SceneObject> root = SceneObject::Create("CardTextureRenderer");
  const Owned<RenderTexture> target = RenderTexture::Create(RewardCardTextures::TextureSize, RewardCardTextures::TextureSize);
  const Ref<Camera> camera = AddCardCamera(root, *target);
  const Ref<Canvas> canvas = SceneObject::Create("Canvas", root)->Add<Canvas>();
  const Ref<RewardCardView2D> card = Templates::Make("widgets/reward-card", canvas->object)->Get<RewardCardView2D>();
  const float height = RectOf(*card->object).Height();
  canvas->SetCamera(camera);
  canvas->SetScaling({height, height});
  card->Bind(rewardable);
  card->ShowNamePlate(!car);

  Canvas::UpdateAll();
  camera->Render();
  Owned<Texture> picture = KeepOnGpuOnly(target->Read());
  picture->wrap = TextureWrap::Clamp;
  picture->name = rewardable->id;
  root->Destroy();
  return picture;
}

// ---- the cache

Ref<Texture> RewardCardTextures::Load(Row<DRewardable> rewardable) {
  constexpr size_t maxCached = 12;  // 1.4 MB each, with mipmaps; exceeded only while more cards are in use
  if (!rewardable) return nullptr;
  if (cachedCards.size() >= maxCached && !cachedCards.contains(rewardable.Get())) UnloadUnused();

  CachedCard& card = cachedCards[rewardable.Get()];
  const DCopy::eLanguage language = DCopy::Language();
  if (!card.texture || card.language != language) {
    card.texture = RenderCard(rewardable);
    card.language = language;
  }
  ++card.referenceCount;
  return card.texture.get();
}

bool RewardCardTextures::Unload(Row<DRewardable> rewardable) {
  const auto found = cachedCards.find(rewardable.Get());
  if (found == cachedCards.end()) return false;
  --found->second.referenceCount;
  return true;
}

void RewardCardTextures::UnloadUnused() {
  std::erase_if(cachedCards, [](auto& entry) { return entry.second.referenceCount < 1; });
}
void RewardCardTextures::UnloadAll() { cachedCards.clear(); }

void RewardCardTextures::UnloadImmediately(Row<DRewardable> rewardable) {
  // Deletes only the texture. The entry still counts the users of the card, who will call Unload.
  const auto found = cachedCards.find(rewardable.Get());
  if (found != cachedCards.end()) found->second.texture = nullptr;
}

}  // namespace UI
