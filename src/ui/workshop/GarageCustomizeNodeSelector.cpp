#include "ui/workshop/GarageCustomizeNodeSelector.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "ui/garage/GarageViewManager.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using namespace engine;

REGISTER(GarageCustomizeNodeSelector);

// Degrees between the camera's way and the side from which a part is seen. The others make room for its sign before it fades in.
static constexpr float makesRoom = 90, appears = 100, isThere = 135;
static constexpr float gap = 12, margin = 24;  // units between signs; to the sides

void GarageCustomizeNodeSelector::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_CarNodePrefab);
  FIELD(m_RoomAbove);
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

// Of parts that the car's plain hull doesn't show.
static std::optional<Vector3> PlaceOnCar(KovraEngine::Vehicles::Vehicle& car, DPart::ePartType type) {
  const auto& legs = car.Data.wingLegPositions;
  if (type == DPart::ePartType::Wing) return car.object->Transform()->TransformPoint((legs[0] + legs[1]) / 2.f);
  if (type == DPart::ePartType::Rim && !car.WheelTransforms.empty()) return car.WheelTransforms[0]->Position();
  const Ref<Transform> hood = type == DPart::ePartType::Hood ? car.Visuals()->GetPartTransform(type) : nullptr;
  const Ref<MeshRenderer> shape = hood ? hood->object->Get<MeshRenderer>(Reach::Below) : nullptr;
  if (!shape) return std::nullopt;
  const Bounds room = shape->WorldBounds();
  return room.center + Vector3Up * room.extents.y;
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
    if (const auto place = PlaceOnCar(*vehicle, point->partType)) point->focusPoint = *place;
  }
}
void GarageCustomizeNodeSelector::OnUnbinding(Shared<UserCarData>) {
  if (const auto workshop = CustomizeUi().CustomizeGarageView())
    workshop->Drawn.Remove<&GarageCustomizeNodeSelector::PlaceNodes>(this);
}

namespace {
struct PartSign {
  CarPartNode* node;
  float order;  // from the left
  Vector2 part;
  float share;  // of its place in the row that it takes by now
  Vector2 middle;
};
using SignRow = std::vector<PartSign>;
}  // namespace

// Each as near to its part as the others allow. They only glide, however the car is turned.
static void SetSideBySide(SignRow& row, float left, float right) {
  std::ranges::stable_sort(row, {}, &PartSign::order);
  std::vector<float> before;  // what each and those on its left take
  float taken = 0;
  for (const PartSign& sign : row) {
    const float half = sign.share * (sign.node->SignSize().x + gap) / 2;
    before.push_back(taken + half);
    taken += 2 * half;
  }
  auto mean = [&](size_t first, size_t last) {  // where these would begin if they stood together
    float sum = 0, weight = 0;
    for (size_t i = first; i <= last; ++i) {
      sum += row[i].share * (row[i].part.x - before[i]);
      weight += row[i].share;
    }
    return sum / weight;
  };
  for (size_t i = 0; i < row.size(); ++i) {
    float begin = -INFINITY;
    for (size_t first = 0; first <= i; ++first) {
      float least = INFINITY;
      for (size_t last = i; last < row.size(); ++last) least = std::min(least, mean(first, last));
      begin = std::max(begin, least);
    }
    row[i].middle.x = Clamp(begin, left, std::max(left, right - taken)) + before[i];
  }
}

// Signs hang below the car, or stand above it; those of what is all over it stand above the others.
void GarageCustomizeNodeSelector::PlaceNodes() {
  const Ref<GarageViewManager> workshop = CustomizeUi().CustomizeGarageView();
  if (!IsShown() || !workshop) return;
  const Ref<Camera> camera = workshop->Camera();
  Vector3 forward = workshop->object->Transform()->InverseTransformDirection(camera->object->Transform()->Forward());
  forward = Normalized(Vector3(forward.x, 0, forward.z));
  SignRow hanging, standing, highest;
  for (size_t i = 0; i < mCarNodes.size(); ++i) {
    GarageCarNode& point = *workshop->NodePoints()[i];
    point.GoToSide(forward.x < 0);
    const bool isAllOver = point.alphaDirection == Vector3Zero;
    const float angle = isAllOver ? 180 : Angle(point.alphaDirection, forward);
    const Vector3 place = camera->WorldToViewport(point.focusPoint);
    const bool isSeen = mCarNodes[i]->IsActivated() && point.focusPoint != Vector3Zero && place.z > 0 && angle > makesRoom;
    mCarNodes[i]->SetAlpha(isSeen ? Clamp01((angle - appears) / (isThere - appears)) : 0);
    if (isSeen)
      (isAllOver                 ? highest
              : point.handleIsUp ? standing
                                 : hanging)
          .push_back({mCarNodes[i].Get(),
              workshop->object->Transform()->InverseTransformPoint(point.focusPoint).z * (forward.x < 0 ? 1.f : -1.f),
              Vector2(place) * RectOf(*object).Size(), Clamp01((angle - makesRoom) / (appears - makesRoom)), {}});
  }

  const Box above{m_RoomAbove->OffsetMin(), m_RoomAbove->OffsetMin() + m_RoomAbove->Size()};
  SetSideBySide(hanging, margin, RectOf(*object).Width() - margin);
  SetSideBySide(standing, above.min.x, above.max.x);
  SetSideBySide(highest, above.min.x, above.max.x);

  const float height = m_CarNodePrefab->SignSize().y, handle = std::max((60 - camera->fieldOfView) / 60 * 150, 75.f) + height / 2;
  for (PartSign& sign : hanging) sign.middle.y = std::max(sign.part.y - handle, LowestAt(sign.middle.x) + height / 2);
  for (PartSign& sign : standing) sign.middle.y = std::min(sign.part.y + handle, above.max.y - height * 1.5f - gap);
  for (PartSign& sign : highest) {
    const float usual = sign.part.y + handle;
    sign.middle.y = usual;
    for (const PartSign& lower : standing)
      sign.middle.y = std::max(sign.middle.y, Lerp(usual, lower.middle.y + height + gap, lower.share));
    sign.middle.y = std::min(sign.middle.y, above.max.y - height / 2);
  }
  for (const SignRow* row : {&hanging, &standing, &highest})
    for (const PartSign& sign : *row) sign.node->SetPosition(sign.part, sign.middle);
}

// Where a sign that hangs in the column of x may end: above the buttons, or beside them.
float GarageCustomizeNodeSelector::LowestAt(float x) const {
  const RectTransform& buttons = *CustomizeUi().ButtonsBelow();
  const Box taken{RectOf(*object).FromScreen(buttons.ToScreen()(buttons.Rect().min)) - RectOf(*object).Rect().min,
      RectOf(*object).FromScreen(buttons.ToScreen()(buttons.Rect().max)) - RectOf(*object).Rect().min};
  const float half = m_CarNodePrefab->SignSize().x / 2 + gap, beside = std::max(taken.min.x - x, x - taken.max.x) - half;
  constexpr float wayDown = 300;  // on which it gives way
  return Lerp(taken.max.y + gap, margin, Clamp01(beside / wayDown));
}

void GarageCustomizeNodeSelector::OnNodeClicked(Ref<CarPartNode> node) { CustomizeUi().GotoPartSelectorView(node->Data()); }

Ref<CarPartNode> GarageCustomizeNodeSelector::TUTORIAL_GetNode(DPart::ePartType type) const {
  const auto found =
      std::ranges::find_if(mCarNodes, [&](auto& node) { return node->IsActivated() && node->Data()->partType == type; });
  return found == mCarNodes.end() ? nullptr : *found;
}
