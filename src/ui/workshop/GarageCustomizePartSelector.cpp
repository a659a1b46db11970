/*
 * Fits a tapped part to the workshop's car, enables saving the look only while that part is owned,
 * and plays one sound for paints and decals, another for all other parts.
 */
#include "ui/workshop/GarageCustomizePartSelector.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using namespace engine;

REGISTER(GarageCustomizePartSelector);

void GarageCustomizePartSelector::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_PartsBar);
}

void GarageCustomizePartSelector::OnPartSelected(Row<DPart> part) {
  Data()->SetPart(part, Vehicle());
  CustomizeUi().SetPresetSaveEnabled(Data()->IsPartOwned(part));  // other parts are only tried on, and can't be saved
  const bool isSprayed = part->partType == DPart::ePartType::Paint || part->partType == DPart::ePartType::Decal;
  if (isSprayed) Data_Audio::sounds().UIGarageCarPaint()->Play();
  else Data_Audio::sounds().UIGaragePartClick()->Play();
}
