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
static constexpr size_t maxCached = 12;  // 1.4 MB each, with mipmaps; exceeded only while more cards are in use

RewardCardTextures::TextureRef RewardCardTextures::Load(Row<DRewardable> rewardable) {
  if (!rewardable) return nullptr;
  if (cachedCards.size() >= maxCached && !cachedCards.contains(rewardable.Get())) UnloadUnused();
  CachedCard& card = cachedCards[rewardable.Get()];
  if (const auto language = DCopy::Language(); !card.texture || card.language != language) {
    card.texture = Render(rewardable);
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

void RewardCardTextures::UnloadImmediately(Row<DRewardable> rewardable) {
  // Deletes only the texture. The entry still counts the users of the card, who will call Unload.
  const auto found = cachedCards.find(rewardable.Get());
  if (found != cachedCards.end()) found->second.texture = nullptr;
}

void RewardCardTextures::UnloadUnused() {
  std::erase_if(cachedCards, [](auto& entry) { return entry.second.referenceCount < 1; });
}
void RewardCardTextures::UnloadAll() { cachedCards.clear(); }

static Ref<Camera> AddCardCamera(Ref<SceneObject> root, RenderTexture& target) {
  const Ref<Camera> camera = SceneObject::Create("Camera", root)->Add<Camera>();
  camera->SetEnabled(false);  // renders only on request
  camera->target = &target;
  camera->cullingMask = 0;  // renders nothing but the canvas
  camera->clear = Camera::Clear::Color;
  camera->background = {0, 0, 0, 0};
  return camera;
}

// Renders the card on a canvas of its own, with a camera that renders nothing else.
Owned<Texture> RewardCardTextures::Render(Row<DRewardable> rewardable) {
  // Loads the thumbnail first: otherwise the card would be rendered without it.
  if (auto* car = dynamic_cast<DCar*>(rewardable.Get())) CarThumbs::GetPlayerCarThumb(car);
  const Ref<SceneObject> root = SceneObject::Create("CardTextureRenderer");
  const Owned<RenderTexture> target = RenderTexture::Create(TextureSize, TextureSize);
  const Ref<Camera> camera = AddCardCamera(root, *target);
  const Ref<Canvas> canvas = SceneObject::Create("Canvas", root)->Add<Canvas>();
  const Ref<RewardCardView2D> card = Templates::Make("widgets/reward-card", canvas->object)->Get<RewardCardView2D>();
  const float height = RectOf(*card->object).Height();
  canvas->SetCamera(camera);
  canvas->SetScaling({height, height});
  card->Bind(rewardable);
  card->ShowNamePlate(!dynamic_cast<DCar*>(rewardable.Get()));
  Canvas::UpdateAll();
  camera->Render();
  Owned<Texture> picture = KeepOnGpuOnly(target->Read());
  picture->wrap = TextureWrap::Clamp;
  picture->name = rewardable->id;
  root->Destroy();
  return picture;
}

}  // namespace UI
