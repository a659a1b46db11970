#pragma once
#include "ui/workshop/CarPartNode.h"
#include "ui/workshop/GarageCustomizeUIGroup.h"
#include "ui/workshop/SignRoom.h"

class GarageViewManager;

// The signs on the car, one for each kind of part of which it can have more than one. They follow the camera, fade where their part
// is turned away, and keep clear of one another.
class GarageCustomizeNodeSelector : public GarageCustomizeUIGroup {
 public:
  void PlaceNodes();
  engine::Ref<CarPartNode> TUTORIAL_GetNode(DPart::ePartType type) const;  // none: the car has no choice there
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Shared<UserCarData> car) override;
  void OnUnbinding(engine::Shared<UserCarData>) override;
  void OnActivated() override { PlaceNodes(); }

 private:
  void MakeNodes();
  std::optional<PartSign> Look(GarageViewManager& workshop, size_t index);
  SignRoom Room(float fieldOfView) const;  // of the camera, in degrees
  void OnNodeClicked(engine::Ref<CarPartNode> node);
  engine::Ref<CarPartNode> m_CarNodePrefab;
  engine::Ref<engine::RectTransform> m_RoomAbove;   // between the upper buttons, or below them
  std::vector<engine::Ref<CarPartNode>> mCarNodes;  // by the workshop's places for parts
};
