#pragma once
#include "ui/workshop/GarageCustomizeUIGroup.h"
#include "ui/workshop/PartsBar.h"

// The list of parts of one kind. A tap fits a part to the car at once, owned or not.
class GarageCustomizePartSelector : public GarageCustomizeUIGroup {
 public:
  void SetPartsCategory(DPart::ePartType type) { m_PartsBar->SetPartsCategory(type); }
  bool GoBack() { return m_PartsBar->GoBack(); }  // returns to the bar's previous list; false if there is none
  engine::Ref<::PartsBar> PartsBar() const { return m_PartsBar; }
  void OnPartSelected(Row<DPart> part);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<::PartsBar> m_PartsBar;
};
