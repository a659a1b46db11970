#include "ui/workshop/GarageCustomizeNodeSelector.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "ui/garage/GarageViewManager.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using namespace engine;

REGISTER(GarageCustomizeNodeSelector);

// A sign appears as the camera turns to the side from which its part is visible. This depends on the angle in degrees between the
// camera's direction and GarageCarNode::alphaDirection: at 180, the camera looks straight at the part.
static constexpr float makeRoomAngle = 90;    // the other signs begin to make room
static constexpr float fadeStartAngle = 100;  // the sign fades in
static constexpr float fadeEndAngle = 135;    // the sign is opaque

static constexpr float margin = 24;  // units between the signs and the edges of the screen

void GarageCustomizeNodeSelector::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_CarNodePrefab);
  FIELD(m_RoomAbove);
}

void GarageCustomizeNodeSelector::MakeSigns() {
  m_CarNodePrefab->object->SetActive(false);
  const auto& places = CustomizeUi().CustomizeGarageView()->NodePoints();
  while (mCarNodes.size() < places.size()) {
    const Ref<CarPartNode> sign = m_CarNodePrefab->object->Copy(object)->Get<CarPartNode>();
    sign->object->name = "Node" + places[mCarNodes.size()]->object->name;
    sign->object->SetActive(true);
    sign->Clicked.Add<&GarageCustomizeNodeSelector::OnNodeClicked>(this);
    mCarNodes.push_back(sign);
  }
}

// GarageViewManager places all signs on the car's collider, which consists of only two blocks. Returns a more exact position for
// wings, rims and hoods, and none for other parts.
static std::optional<Vector3> PositionOnCar(KovraEngine::Vehicles::Vehicle& car, DPart::ePartType type) {
  const auto& legs = car.Data.wingLegPositions;
  if (type == DPart::ePartType::Wing) return car.object->Transform()->TransformPoint((legs[0] + legs[1]) / 2.f);
  if (type == DPart::ePartType::Rim && !car.WheelTransforms.empty()) return car.WheelTransforms[0]->Position();
  const Ref<Transform> hood = type == DPart::ePartType::Hood ? car.Visuals()->GetPartTransform(type) : nullptr;
  const Ref<MeshRenderer> renderer = hood ? hood->object->Get<MeshRenderer>(Scope::Descendants) : nullptr;
  if (!renderer) return std::nullopt;
  const Bounds bounds = renderer->WorldBounds();
  return bounds.center + Vector3Up * bounds.extents.y;
}

void GarageCustomizeNodeSelector::OnBinding(Shared<UserCarData> car) {
  const Ref<GarageViewManager> workshop = CustomizeUi().CustomizeGarageView();
  const Ref<KovraEngine::Vehicles::Vehicle> vehicle = Vehicle();
  if (!workshop || !vehicle) return;
  MakeSigns();
  workshop->Drawn.Add<&GarageCustomizeNodeSelector::PlaceSigns>(this);
  for (size_t i = 0; i < mCarNodes.size(); ++i) {
    const Ref<GarageCarNode> place = workshop->NodePoints()[i];
    const bool hasChoice = DPart::GetPartCountForCar(car->DCar(), place->partType) > 1;
    if (hasChoice) mCarNodes[i]->Bind(place);
    else mCarNodes[i]->Unbind();
    if (const auto position = PositionOnCar(*vehicle, place->partType)) place->SetFocusPoint(*position);
  }
}

void GarageCustomizeNodeSelector::OnUnbinding(Shared<UserCarData>) {
  if (const auto workshop = CustomizeUi().CustomizeGarageView())
    workshop->Drawn.Remove<&GarageCustomizeNodeSelector::PlaceSigns>(this);
}

// Returns the camera's direction in the workshop, as seen from above.
static Vector3 ViewDirection(const GarageViewManager& workshop) {
  const Vector3 forward = workshop.Camera()->object->Transform()->Forward();
  return workshop.object->Transform()->InverseTransformDirection(forward) * Vector3(1, 0, 1);
}

void GarageCustomizeNodeSelector::PlaceSigns() {
  const Ref<GarageViewManager> workshop = CustomizeUi().CustomizeGarageView();
  if (!IsShown() || !workshop) return;
  const Vector3 viewDirection = ViewDirection(*workshop);
  const bool isFromRight = viewDirection.x < 0;
  std::vector<PartSign> visibleSigns;
  for (size_t i = 0; i < mCarNodes.size(); ++i) {
    GarageCarNode& place = *workshop->NodePoints()[i];
    place.GoToSide(isFromRight ? GarageCarNode::Side::Right : GarageCarNode::Side::Left);
    const float angle = place.IsVisibleFromEverywhere() ? 180 : Angle(place.alphaDirection, viewDirection);
    const auto sign = DescribeSign(*workshop, i, angle);
    mCarNodes[i]->SetAlpha(sign ? Clamp01((angle - fadeStartAngle) / (fadeEndAngle - fadeStartAngle)) : 0);
    if (sign) visibleSigns.push_back(*sign);
  }
  MakeLayout(workshop->Camera()->fieldOfView).Arrange(visibleSigns);
  for (const PartSign& sign : visibleSigns) mCarNodes[sign.node]->SetPosition(sign.partPosition, sign.center);
}

// Returns what the layout has to know about a sign. Returns none if the sign is hidden: there is nothing to choose for its part, or
// the part faces away from the camera. angle: see makeRoomAngle.
std::optional<PartSign> GarageCustomizeNodeSelector::DescribeSign(GarageViewManager& workshop, size_t index, float angle) const {
  const GarageCarNode& place = *workshop.NodePoints()[index];
  const bool hasPosition = place.FocusPoint() != Vector3Zero;
  const Vector3 viewportPosition = workshop.Camera()->WorldToViewport(place.FocusPoint());
  const bool isInFrontOfCamera = viewportPosition.z > 0;
  if (!mCarNodes[index]->IsActivated() || !hasPosition || !isInFrontOfCamera || angle <= makeRoomAngle) return std::nullopt;

  PartSign sign;
  sign.node = index;
  sign.row = PartSign::Row::Hanging;
  if (place.handleIsUp) sign.row = place.IsVisibleFromEverywhere() ? PartSign::Row::Highest : PartSign::Row::Standing;

  // In the picture, the car's front is at the right if the camera looks from the car's right side, and at the left otherwise.
  const float positionAlongCar = workshop.object->Transform()->InverseTransformPoint(place.FocusPoint()).z;
  sign.order = place.CurrentSide() == GarageCarNode::Side::Right ? positionAlongCar : -positionAlongCar;
  sign.spaceFraction = Clamp01((angle - makeRoomAngle) / (fadeStartAngle - makeRoomAngle));
  sign.partPosition = Vector2(viewportPosition) * RectOf(*object).Size();
  return sign;
}

SignLayout GarageCustomizeNodeSelector::MakeLayout(float fieldOfView) const {
  const RectTransform& selectorRect = RectOf(*object);
  const auto boxOf = [&](const RectTransform& element) {
    const Vector2 corner = selectorRect.FromScreen(element.ToScreen()(element.Rect().min)) - selectorRect.Rect().min;
    return Box{corner, corner + element.Size()};
  };
  SignLayout layout;
  layout.signSize = m_CarNodePrefab->SignSize();
  // The further the camera zooms in, the larger the car, and the longer the handles have to be to lead past its edge.
  constexpr float widestFieldOfView = 60;  // degrees
  constexpr float unitsPerDegree = 2.5f;   // added to the handles for each degree by which the field of view is narrower
  constexpr float minHandleLength = 75;    // units
  layout.handleLength = std::max((widestFieldOfView - fieldOfView) * unitsPerDegree, minHandleLength);
  layout.below = {Vector2(margin), selectorRect.Size() - Vector2(margin)};
  layout.above = boxOf(*m_RoomAbove);
  layout.buttons = boxOf(*CustomizeUi().ButtonsBelow());
  return layout;
}

void GarageCustomizeNodeSelector::OnNodeClicked(Ref<CarPartNode> sign) { CustomizeUi().GotoPartSelectorView(sign->Data()); }

Ref<CarPartNode> GarageCustomizeNodeSelector::TUTORIAL_GetNode(DPart::ePartType type) const {
  const auto found =
      std::ranges::find_if(mCarNodes, [&](auto& sign) { return sign->IsActivated() && sign->Data()->partType == type; });
  return found == mCarNodes.end() ? nullptr : *found;
}
