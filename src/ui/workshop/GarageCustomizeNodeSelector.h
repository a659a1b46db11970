#pragma once
#include <optional>
#include <vector>
#include "ui/workshop/CarPartNode.h"
#include "ui/workshop/GarageCustomizeUIGroup.h"
#include "ui/workshop/SignLayout.h"

class GarageViewManager;

// The signs on the car, one for each kind of part that has alternatives. They follow the camera, fade out when their part faces
// away, and never overlap.
class GarageCustomizeNodeSelector : public GarageCustomizeUIGroup {
 public:
  void PlaceSigns();
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  engine::Ref<CarPartNode> TUTORIAL_GetNode(
      DPart::ePartType type) const;  // finds a sign; null if the car has no alternatives there

 protected:
  void OnBinding(engine::Shared<UserCarData> car) override;
  void OnUnbinding(engine::Shared<UserCarData>) override;
  void OnActivated() override { PlaceSigns(); }

 private:
  void MakeSigns();
  std::optional<PartSign> UpdateSign(GarageViewManager& workshop, size_t index);
  SignLayout MakeLayout(float fieldOfView) const;  // fieldOfView: the camera's, in degrees
  void OnNodeClicked(engine::Ref<CarPartNode> node);
  engine::Ref<CarPartNode> m_CarNodePrefab;
  engine::Ref<engine::RectTransform> m_RoomAbove;   // the area between the upper buttons, or below them
  std::vector<engine::Ref<CarPartNode>> mCarNodes;  // the signs, with the same indices as their places in the workshop's NodePoints
};
