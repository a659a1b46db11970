#pragma once
#include "engine/render/Light.h"

// Adds a light to a RaceScene that shines in all directions or, as a beam, along +z of its object.
// color: linear; its parts may be above 1. range: m
inline engine::Ref<engine::Light> AddLight(
    engine::Ref<engine::SceneObject> parent, engine::Light::Kind kind, engine::Vector3 color, float range) {
  const engine::Ref<engine::Light> light = engine::SceneObject::Create("light", parent)->Add<engine::Light>();
  light->kind = kind;
  light->range = range;
  const engine::Vector3 srgb = glm::pow(color, engine::Vector3(1 / 2.2f));
  light->color = {srgb.r, srgb.g, srgb.b};
  return light;
}
