#pragma once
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
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  // Finds the sign for a kind of part. Null if the car has no alternatives there.
  engine::Ref<CarPartNode> TUTORIAL_GetNode(DPart::ePartType type) const;

 protected:
  void OnBinding(engine::Shared<UserCarData> car) override;
  void OnUnbinding(engine::Shared<UserCarData>) override;
  void OnActivated() override { PlaceSigns(); }

 private:
  void MakeSigns(const GarageViewManager& workshop);  // creates the signs for the first car; later cars reuse them
  void PlaceSigns();                                  // called whenever the car is drawn, since the camera may have moved
  PartSign DescribeSign(const GarageViewManager& workshop, const GarageCarNode& place) const;
  SignLayout MakeLayout(float fieldOfView) const;  // fieldOfView: the camera's, in degrees
  void OnNodeClicked(engine::Ref<CarPartNode> sign);

  engine::Ref<CarPartNode> m_CarNodePrefab;
  engine::Ref<engine::RectTransform> m_RoomAbove;   // the free area at the top, for signs above the car
  std::vector<engine::Ref<CarPartNode>> mCarNodes;  // the signs, with the same indices as their places in the workshop's NodePoints
};
