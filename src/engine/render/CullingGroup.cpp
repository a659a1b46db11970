#include "engine/render/CullingGroup.h"
#include "engine/core/Living.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"

namespace engine {

CullingGroup::CullingGroup() { Living<CullingGroup>().push_back(this); }
CullingGroup::~CullingGroup() { *std::find(Living<CullingGroup>().begin(), Living<CullingGroup>().end(), this) = nullptr; }

void CullingGroup::SetSpheres(std::vector<Sphere> to) {
  spheres = std::move(to);
  states.resize(spheres.size());
}

std::vector<int> CullingGroup::Find(bool visible, int band) const {
  std::vector<int> found;
  for (size_t i = 0; i < states.size(); ++i)
    if (states[i].visible == visible && (band < 0 || states[i].band == band)) found.push_back(int(i));
  return found;
}

void CullingGroup::UpdateAll() {
  Ref<Camera> eye;  // most groups have the same camera
  FrustumPlanes planes{};
  for (size_t i = 0; i < Living<CullingGroup>().size(); ++i) {
    CullingGroup* group = Living<CullingGroup>()[i];
    if (!group || !group->isEnabled) continue;
    if (group->camera && group->camera != eye) {
      eye = group->camera;
      planes = eye->Planes();
    }
    group->Update(planes);
  }
  std::erase(Living<CullingGroup>(), nullptr);
}

void CullingGroup::Update(const FrustumPlanes& planes) {
  const bool watched = camera && camera->object->IsActive();
  const Vector3 from = follows ? follows->Position() : reference;
  std::vector<Change> changes;
  for (size_t i = 0; i < spheres.size(); ++i) {
    const Sphere& s = spheres[i];
    const float distance = Distance(s.center, from) - s.radius;  // to its surface
    State now{watched, int(std::upper_bound(bands.begin(), bands.end(), distance) - bands.begin())};
    for (const Vector4& p : planes) now.visible = now.visible && Dot(Vector3(p), s.center) + p.w >= -s.radius;
    const State was = std::exchange(states[i], now);
    if (was.visible != now.visible || was.band != now.band)
      changes.push_back({int(i), now.visible, was.visible, now.band, was.band});
  }
  const Callback<const Change&> tell = changed;  // a copy, since the callback may destroy this group
  for (const Change& change : changes) {
    try {
      tell(change);
    } catch (...) {
      ReportException(nullptr);
    }
  }
}

}  // namespace engine
