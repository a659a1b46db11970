#pragma once
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

class CarPIBar;

namespace UI {

// The card of a car that the new level unlocks: manufacturer, name and performance.
class LevelUpNewCar : public DataBinderBehaviour<Row<DCar>> {
 public:
  void PlayReveal();  // first the car, then its details
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(Row<DCar> car) override;

 private:
  engine::Ref<engine::RectTransform> m_Card;
  engine::Ref<engine::RawImage> m_Image;
  engine::Ref<engine::Image> m_ManufacturerImage;
  engine::Ref<engine::TextLabel> m_CarNameText;
  engine::Ref<engine::TextLabel> m_ManufacturerText;
  engine::Ref<engine::CanvasGroup> m_PanelGroup;
  engine::Ref<CarPIBar> m_PiBar;
};

}  // namespace UI
