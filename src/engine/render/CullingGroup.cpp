#include "engine/render/CullingGroup.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"

namespace engine {

CullingGroup::CullingGroup() { LiveInstances<CullingGroup>().push_back(this); }
CullingGroup::~CullingGroup() {
  // UpdateAll removes the empty entry: it may be iterating over the list now.
  *std::find(LiveInstances<CullingGroup>().begin(), LiveInstances<CullingGroup>().end(), this) = nullptr;
}

void CullingGroup::SetSpheres(std::vector<Sphere> to) {
  spheres = std::move(to);
  states.assign(spheres.size(), {});
}

std::vector<int> CullingGroup::Find(bool isVisible, int band) const {
  std::vector<int> found;
  for (size_t i = 0; i < states.size(); ++i)
    if (states[i].isVisible == isVisible && (band < 0 || states[i].band == band)) found.push_back(int(i));
  return found;
}

void CullingGroup::UpdateAll() {
  Ref<Camera> lastCamera;  // its planes are reused, since most groups have the same camera
  FrustumPlanes planes{};
  for (size_t i = 0; i < LiveInstances<CullingGroup>().size(); ++i) {
    CullingGroup* group = LiveInstances<CullingGroup>()[i];
    if (!group || !group->isEnabled) continue;
    if (group->camera && group->camera != lastCamera) {
      lastCamera = group->camera;
      planes = lastCamera->Planes();
    }
    group->Update(planes);
  }
  std::erase(LiveInstances<CullingGroup>(), nullptr);
}

void CullingGroup::Update(const FrustumPlanes& planes) {
  const bool isCameraActive = camera && camera->object->IsActive();
  const Vector3 origin = referenceTransform ? referenceTransform->Position() : referencePosition;
  std::vector<Change> changes;
  for (size_t i = 0; i < spheres.size(); ++i) {
    const Sphere& s = spheres[i];
    const float distance = Distance(s.center, origin) - s.radius;  // distance to the sphere's surface
    State now{isCameraActive, int(std::upper_bound(bands.begin(), bands.end(), distance) - bands.begin())};
    for (const Vector4& p : planes) {
      const bool isInside = Dot(Vector3(p), s.center) + p.w >= -s.radius;
      now.isVisible = now.isVisible && isInside;
    }
    const State was = std::exchange(states[i], now);
    if (was.isVisible != now.isVisible || was.band != now.band)
      changes.push_back({int(i), now.isVisible, was.isVisible, now.band, was.band});
  }
  const Callback<const Change&> callback = changed;  // a copy, since the callback may destroy this group
  for (const Change& change : changes) {
    try {
      callback(change);
    } catch (...) {
      ReportException(nullptr);  // it isn't known which object the callback belongs to
    }
  }
}

}  // namespace engine
