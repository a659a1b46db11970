#include "ui/workshop/GarageCustomizeNodeSelector.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "ui/garage/GarageViewManager.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using namespace engine;

REGISTER(GarageCustomizeNodeSelector);

void GarageCustomizeNodeSelector::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_CarNodePrefab);
  FIELD(m_RoomAbove);
}

// ---- a car enters the workshop

void GarageCustomizeNodeSelector::MakeSigns(const GarageViewManager& workshop) {
  if (!mCarNodes.empty()) return;
  m_CarNodePrefab->object->SetActive(false);
  for (const Ref<GarageCarNode>& place : workshop.NodePoints()) {
    const Ref<CarPartNode> sign = m_CarNodePrefab->object->Copy(object)->Get<CarPartNode>();
    sign->object->name = "Node" + place->object->name;
    sign->object->SetActive(true);
    sign->Clicked.Add<&GarageCustomizeNodeSelector::OnNodeClicked>(this);
    mCarNodes.push_back(sign);
  }
}

static std::optional<Vector3> TopOfHood(KovraEngine::Vehicles::Vehicle& car) {
  const Ref<Transform> hood = car.Visuals()->GetPartTransform(DPart::ePartType::Hood);
  const Ref<MeshRenderer> renderer = hood ? hood->object->Get<MeshRenderer>(Scope::Descendants) : nullptr;
  if (!renderer) return std::nullopt;
  const Bounds bounds = renderer->WorldBounds();
  return bounds.center + Vector3Up * bounds.extents.y;
}

// GarageViewManager places all signs on the car's collider, which consists of only two blocks. Returns a more exact position for
// wings, rims and hoods, and none for other parts.
static std::optional<Vector3> PositionOnCar(KovraEngine::Vehicles::Vehicle& car, DPart::ePartType type) {
  if (type == DPart::ePartType::Hood) return TopOfHood(car);
  if (type == DPart::ePartType::Rim && !car.WheelTransforms.empty()) return car.WheelTransforms[0]->Position();
  if (type != DPart::ePartType::Wing) return std::nullopt;
  const auto& [leftLeg, rightLeg] = car.Data.wingLegPositions;
  return car.object->Transform()->TransformPoint((leftLeg + rightLeg) / 2.f);
}

void GarageCustomizeNodeSelector::OnBinding(Shared<UserCarData> car) {
  const Ref<GarageViewManager> workshop = CustomizeUi().CustomizeGarageView();
  const Ref<KovraEngine::Vehicles::Vehicle> vehicle = Vehicle();
  if (!workshop || !vehicle) return;
  MakeSigns(*workshop);
  for (size_t i = 0; i < mCarNodes.size(); ++i) {
    const Ref<GarageCarNode> place = workshop->NodePoints()[i];
    const bool hasChoice = DPart::GetPartCountForCar(car->DCar(), place->partType) > 1;
    if (hasChoice) mCarNodes[i]->Bind(place);
    else mCarNodes[i]->Unbind();
    if (const auto position = PositionOnCar(*vehicle, place->partType)) place->SetFocusPoint(*position);
  }
  workshop->Drawn.Add<&GarageCustomizeNodeSelector::PlaceSigns>(this);
}

void GarageCustomizeNodeSelector::OnUnbinding(Shared<UserCarData>) {
  if (const auto workshop = CustomizeUi().CustomizeGarageView())
    workshop->Drawn.Remove<&GarageCustomizeNodeSelector::PlaceSigns>(this);
}

// ---- the camera moves

// Returns the camera's direction in the workshop, as seen from above.
static Vector3 ViewDirection(const GarageViewManager& workshop) {
  const Vector3 forward = workshop.Camera()->object->Transform()->Forward();
  return workshop.object->Transform()->InverseTransformDirection(forward) * Vector3(1, 0, 1);
}

// Returns how well a part can be seen, in degrees: 180 if the camera looks straight at it, 0 if it is on the far side of the car.
static float ViewAngle(const GarageCarNode& place, Vector3 viewDirection) {
  return place.IsVisibleFromEverywhere() ? 180 : Angle(place.alphaDirection, viewDirection);
}

void GarageCustomizeNodeSelector::PlaceSigns() {
  // A sign appears as the camera turns to its part. These are values of ViewAngle.
  constexpr float makeRoomAngle = 90;    // the other signs begin to make room
  constexpr float fadeStartAngle = 100;  // the sign fades in
  constexpr float fadeEndAngle = 135;    // the sign is opaque

  const Ref<GarageViewManager> workshop = CustomizeUi().CustomizeGarageView();
  if (!IsShown() || !workshop) return;
  const Vector3 viewDirection = ViewDirection(*workshop);
  const GarageCarNode::Side sideInView = viewDirection.x < 0 ? GarageCarNode::Side::Right : GarageCarNode::Side::Left;

  std::vector<PartSign> visibleSigns;
  for (size_t i = 0; i < mCarNodes.size(); ++i) {
    GarageCarNode& place = *workshop->NodePoints()[i];
    place.GoToSide(sideInView);
    const float angle = ViewAngle(place, viewDirection);
    const bool isInFrontOfCamera = workshop->Camera()->WorldToViewport(place.FocusPoint()).z > 0;
    const bool isVisible = mCarNodes[i]->IsActivated() && isInFrontOfCamera && angle > makeRoomAngle;
    mCarNodes[i]->SetAlpha(isVisible ? Clamp01((angle - fadeStartAngle) / (fadeEndAngle - fadeStartAngle)) : 0);
    if (!isVisible) continue;

    PartSign sign = DescribeSign(*workshop, place);
    sign.node = i;
    sign.spaceFraction = Clamp01((angle - makeRoomAngle) / (fadeStartAngle - makeRoomAngle));
    visibleSigns.push_back(sign);
  }

  MakeLayout(workshop->Camera()->fieldOfView).Arrange(visibleSigns);
  for (const PartSign& sign : visibleSigns) mCarNodes[sign.node]->SetPosition(sign.partPosition, sign.center);
}

PartSign GarageCustomizeNodeSelector::DescribeSign(const GarageViewManager& workshop, const GarageCarNode& place) const {
  PartSign sign;
  sign.row = PartSign::Row::Hanging;
  if (place.handleIsUp) sign.row = place.IsVisibleFromEverywhere() ? PartSign::Row::Highest : PartSign::Row::Standing;

  // Seen from its right side, the car's front is at the right of the picture; seen from its left side, at the left.
  const float positionAlongCar = workshop.object->Transform()->InverseTransformPoint(place.FocusPoint()).z;
  sign.order = place.CurrentSide() == GarageCarNode::Side::Right ? positionAlongCar : -positionAlongCar;
  sign.partPosition = Vector2(workshop.Camera()->WorldToViewport(place.FocusPoint())) * RectOf(*object).Size();
  return sign;
}

// Returns the length of a sign's handle, which has to lead past the edge of the car. The further the camera zooms in, the larger
// the car is in the picture. fieldOfView: degrees
static float HandleLength(float fieldOfView) {
  constexpr float widestFieldOfView = 60;  // degrees
  constexpr float unitsPerDegree = 2.5f;   // added for each degree by which the field of view is narrower
  constexpr float minLength = 75;          // units
  return std::max((widestFieldOfView - fieldOfView) * unitsPerDegree, minLength);
}

SignLayout GarageCustomizeNodeSelector::MakeLayout(float fieldOfView) const {
  constexpr Vector2 margin{24, 24};  // units between the signs and the edges of the screen
  const RectTransform& selectorRect = RectOf(*object);
  const auto boxOf = [&](const RectTransform& element) {
    const Vector2 corner = selectorRect.FromScreen(element.ToScreen()(element.Rect().min)) - selectorRect.Rect().min;
    return Box{corner, corner + element.Size()};
  };
  SignLayout layout;
  layout.signSize = m_CarNodePrefab->SignSize();
  layout.handleLength = HandleLength(fieldOfView);
  layout.below = {margin, selectorRect.Size() - margin};
  layout.above = boxOf(*m_RoomAbove);
  layout.buttons = boxOf(*CustomizeUi().ButtonsBelow());
  return layout;
}

// ---- use

void GarageCustomizeNodeSelector::OnNodeClicked(Ref<CarPartNode> sign) { CustomizeUi().GotoPartSelectorView(sign->Data()); }

Ref<CarPartNode> GarageCustomizeNodeSelector::TUTORIAL_GetNode(DPart::ePartType type) const {
  const auto found =
      std::ranges::find_if(mCarNodes, [&](auto& sign) { return sign->IsActivated() && sign->Data()->partType == type; });
  return found == mCarNodes.end() ? nullptr : *found;
}
