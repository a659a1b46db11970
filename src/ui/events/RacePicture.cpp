/*
 * The texture from the resources goes up at once and stays if the series has no server picture for
 * the race.
 */
#include "ui/events/RacePicture.h"
#include "toolkit/assets/Assets.h"

using namespace engine;

void ShowRacePicture(Ref<RawImage> image, Row<DRace> race, const SpecialEventInfo& series) {
  image->SetTexture(Assets::LoadTexture({"Textures/Levels/"}, race->level));
  const EventImages::Image serverPicture = series.Images().GetRaceImage(race->id);
  if (!serverPicture) return;
  serverPicture->GetTexture(To(image.Get(), [image](Ref<Texture> picture) {
    if (!image) return;
    // Released first, while the image still refers to it.
    Assets::UnloadResourcesTexture(image);
    image->SetTexture(picture);
  }));
}
