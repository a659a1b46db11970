#include "ui/garage/GarageGridItemViewPool.h"
#include "toolkit/assets/Assets.h"

using namespace engine;

Ref<GarageGridItemView> GarageGridItemViewPool::Acquire() {
  Ref<GarageGridItemView> view;
  if (free.empty()) view = Assets::LoadAndInstantiate<GarageGridItemView>(itemTemplate, container->object);
  else {
    view = free.back();
    free.pop_back();
  }
  if (!view) throw std::runtime_error("the template for cars can't be loaded: " + itemTemplate);
  view->object->SetActive(true);
  inUse.push_back(view);
  return view;
}

void GarageGridItemViewPool::Release(Ref<GarageGridItemView> view) {
  const auto found = std::ranges::find(inUse, view);
  if (!view || found == inUse.end()) return;
  inUse.erase(found);
  view->OnClickHandler = nullptr;
  view->Unbind();
  view->object->SetActive(false);
  free.push_back(view);
}

Ref<GarageGridItemView> GarageGridItemViewPool::Find(const std::string& carId) const {
  const auto found = std::ranges::find_if(inUse, [&](auto& view) { return view->CarData() && view->CarData()->id == carId; });
  return found == inUse.end() ? nullptr : *found;
}
