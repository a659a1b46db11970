#include "ui/garage/GarageGridItemViewPool.h"
#include "toolkit/assets/Assets.h"

using namespace engine;

Ref<GarageGridItemView> GarageGridItemViewPool::Acquire() {
  if (free.empty()) {
    const auto created = Assets::LoadAndInstantiate<GarageGridItemView>("garage/car-item", container->object);
    if (!created) throw std::runtime_error("the template garage/car-item can't be loaded");
    free.push_back(created);
  }
  const Ref<GarageGridItemView> view = free.back();
  free.pop_back();
  inUse.push_back(view);
  view->object->SetActive(true);
  return view;
}

void GarageGridItemViewPool::Release(Ref<GarageGridItemView> view) {
  if (!view) return;
  std::erase(inUse, view);
  view->OnClickHandler = nullptr;
  view->Unbind();
  view->object->SetActive(false);
  free.push_back(view);
}

Ref<GarageGridItemView> GarageGridItemViewPool::Find(const std::string& carId) const {
  const auto found = std::ranges::find_if(inUse, [&](auto& view) { return view->CarData() && view->CarData()->id == carId; });
  return found == inUse.end() ? nullptr : *found;
}
