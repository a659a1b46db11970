#pragma once
#include "engine/interface/Graphics.h"
#include "game/meta/events/SpecialEventInfo.h"

// Shows the picture of a race's track, and replaces it once the server's own picture for the race is loaded. The caller has to
// release the picture with Assets::UnloadResourcesTexture(image).
void ShowRacePicture(engine::Ref<engine::RawImage> image, Row<DRace> race, const SpecialEventInfo& series);
