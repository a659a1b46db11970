#include "engine/render/CullingGroup.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"

namespace engine {

CullingGroup::CullingGroup() { LiveInstances<CullingGroup>().push_back(this); }

CullingGroup::~CullingGroup() {
  // UpdateAll may be iterating over the list now, so it removes the empty entry itself.
  *std::ranges::find(LiveInstances<CullingGroup>(), this) = nullptr;
}

void CullingGroup::SetSpheres(std::vector<Sphere> to) {
  spheres = std::move(to);
  states.assign(spheres.size(), {});
}

void CullingGroup::UpdateAll() {
  std::vector<CullingGroup*>& groups = LiveInstances<CullingGroup>();
  for (size_t i = 0; i < groups.size(); ++i)  // not a range-based loop, since callbacks may create groups
    if (groups[i]) groups[i]->Update();
  std::erase(groups, nullptr);
}

void CullingGroup::Update() {
  const std::vector<Change> changes = UpdateStates();
  const Callback<const Change&> callback = changed;  // a copy, since the callback may destroy this group
  for (const Change& change : changes) {
    try {
      callback(change);
    } catch (...) {
      ReportException(nullptr);  // it isn't known which object the callback belongs to
    }
  }
}

static bool IsSphereInside(const FrustumPlanes& planes, const CullingGroup::Sphere& sphere) {
  return std::ranges::all_of(
      planes, [&](const Vector4& plane) { return Dot(Vector3(plane), sphere.center) + plane.w >= -sphere.radius; });
}

std::vector<CullingGroup::Change> CullingGroup::UpdateStates() {
  const bool isCameraActive = camera && camera->object->IsActive();
  const FrustumPlanes view = isCameraActive ? camera->Planes() : FrustumPlanes();
  const Vector3 eye = camera ? PositionOf(*camera) : Vector3Zero;
  std::vector<Change> changes;
  for (size_t i = 0; i < spheres.size(); ++i) {
    const Sphere& sphere = spheres[i];
    const float distance = Distance(sphere.center, eye) - sphere.radius;  // to the sphere's surface
    const State state{
        .isVisible = isCameraActive && IsSphereInside(view, sphere),
        .band = int(std::ranges::upper_bound(bandEnds, distance) - bandEnds.begin()),
    };
    if (state == states[i]) continue;
    states[i] = state;
    changes.push_back({.index = int(i), .isVisible = state.isVisible, .band = state.band});
  }
  return changes;
}

}  // namespace engine
