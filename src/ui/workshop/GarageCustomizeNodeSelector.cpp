#include "ui/workshop/GarageCustomizeNodeSelector.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "ui/garage/GarageViewManager.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using namespace engine;

REGISTER(GarageCustomizeNodeSelector);

static constexpr float hiddenFrom = 100, fade = 35;  // degrees between the camera's way and the side on which the part is

void GarageCustomizeNodeSelector::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_CarNodePrefab);
}

void GarageCustomizeNodeSelector::MakeNodes() {
  m_CarNodePrefab->object->SetActive(false);
  while (mCarNodes.size() < CustomizeUi().CustomizeGarageView()->NodePoints().size()) {
    const Ref<CarPartNode> node = m_CarNodePrefab->object->Copy(object)->Get<CarPartNode>();
    node->object->name = "Node" + CustomizeUi().CustomizeGarageView()->NodePoints()[mCarNodes.size()]->object->name;
    node->object->SetActive(true);
    node->Clicked.Add<&GarageCustomizeNodeSelector::OnNodeClicked>(this);
    mCarNodes.push_back(node);
  }
}

void GarageCustomizeNodeSelector::OnBinding(Shared<UserCarData> car) {
  const Ref<GarageViewManager> workshop = CustomizeUi().CustomizeGarageView();
  const Ref<KovraEngine::Vehicles::Vehicle> vehicle = Vehicle();
  if (!workshop || !vehicle) return;
  MakeNodes();
  workshop->Drawn.Add<&GarageCustomizeNodeSelector::PlaceNodes>(this);
  for (size_t i = 0; i < mCarNodes.size(); ++i) {
    const Ref<GarageCarNode> point = workshop->NodePoints()[i];
    const bool hasChoice = DPart::GetPartCountForCar(car->DCar(), point->partType) > 1;
    if (hasChoice) mCarNodes[i]->Bind(point);
    else mCarNodes[i]->Unbind();
    if (point->partType == DPart::ePartType::Wing)
      point->focusPoint = vehicle->object->Transform()->TransformPoint(vehicle->Data.wingLegPositions[0]);
    if (point->partType == DPart::ePartType::Rim && !vehicle->WheelTransforms.empty())
      point->focusPoint = vehicle->WheelTransforms[0]->Position();
  }
}
void GarageCustomizeNodeSelector::OnUnbinding(Shared<UserCarData>) {
  if (const auto workshop = CustomizeUi().CustomizeGarageView())
    workshop->Drawn.Remove<&GarageCustomizeNodeSelector::PlaceNodes>(this);
}

void GarageCustomizeNodeSelector::PlaceNodes() {
  const Ref<GarageViewManager> workshop = CustomizeUi().CustomizeGarageView();
  if (!IsShown() || !workshop) return;
  const Ref<Camera> camera = workshop->Camera();
  Vector3 forward = workshop->object->Transform()->InverseTransformDirection(camera->object->Transform()->Forward());
  forward = Normalized(Vector3(forward.x, 0, forward.z));
  std::vector<Box> signs;
  for (size_t i = 0; i < mCarNodes.size(); ++i) {
    if (!mCarNodes[i]->IsActivated()) {
      mCarNodes[i]->SetAlpha(0);
      continue;
    }
    const GarageCarNode& point = *workshop->NodePoints()[i];
    const Vector3 place = camera->WorldToViewport(point.focusPoint);
    const bool isSeen = point.focusPoint != Vector3Zero && place.z > 0;
    const float alpha = isSeen ? Clamp01((Angle(point.alphaDirection, forward) - hiddenFrom) / fade) : 0;
    mCarNodes[i]->SetAlpha(alpha);
    if (alpha > 0) signs.push_back(mCarNodes[i]->SetPosition(Vector2(place) * RectOf(*object).Size(), camera->fieldOfView, signs));
  }
}

void GarageCustomizeNodeSelector::OnNodeClicked(Ref<CarPartNode> node) { CustomizeUi().GotoPartSelectorView(node->Data()); }

Ref<CarPartNode> GarageCustomizeNodeSelector::TUTORIAL_GetNode(DPart::ePartType type) const {
  const auto found =
      std::ranges::find_if(mCarNodes, [&](auto& node) { return node->IsActivated() && node->Data()->partType == type; });
  return found == mCarNodes.end() ? nullptr : *found;
}
