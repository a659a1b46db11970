#pragma once
#include <optional>
#include <vector>
#include "ui/workshop/CarPartNode.h"
#include "ui/workshop/GarageCustomizeUIGroup.h"
#include "ui/workshop/SignLayout.h"

class GarageViewManager;

// The signs on the car, one for each kind of part that has alternatives. They follow the camera, fade out when their part faces
// away, and never overlap.
//   GarageCarNode   a place on the car, with a kind of part
//   CarPartNode     the sign that points at this place
//   PartSign        what SignLayout needs to know about a visible sign
class GarageCustomizeNodeSelector : public GarageCustomizeUIGroup {
 public:
  void PlaceSigns();
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  // Finds the sign for a kind of part. Null if the car has no alternatives there.
  engine::Ref<CarPartNode> TUTORIAL_GetNode(DPart::ePartType type) const;

 protected:
  void OnBinding(engine::Shared<UserCarData> car) override;
  void OnUnbinding(engine::Shared<UserCarData>) override;
  void OnActivated() override { PlaceSigns(); }

 private:
  void MakeSigns();
  std::optional<PartSign> DescribeSign(GarageViewManager& workshop, size_t index, float angle) const;
  SignLayout MakeLayout(float fieldOfView) const;  // fieldOfView: the camera's, in degrees
  void OnNodeClicked(engine::Ref<CarPartNode> node);
  engine::Ref<CarPartNode> m_CarNodePrefab;
  engine::Ref<engine::RectTransform> m_RoomAbove;   // the free area at the top, for signs above the car
  std::vector<engine::Ref<CarPartNode>> mCarNodes;  // with the same indices as their places in the workshop's NodePoints
};
