/*
 * Computes a camera pose from an object's bounds and renders off-screen pictures with it. Pictures
 * of one object and of labels use a temporary Studio, which owns a camera and its render target,
 * while the other functions borrow the caller's camera. Thumbnail supplies the size and the pose.
 * Lights, object layers, and a borrowed camera's target and culling mask change only during a
 * call, so each change must be undone after the rendering and before the return.
 */
#include "game/vehicle/assembly/ThumbnailGenerator.h"
#include "core/Layers.h"
#include "core/extensions/RenderBounds.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/effects/FxLightFlare.h"

using namespace engine;

REGISTER(Thumbnail);

void Thumbnail::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(angleY);
  FIELD(angleX);
  FIELD(fieldOfViewVertical);
  FIELD(pixelWidth);
  FIELD(pixelHeight);
  FIELD(pixelPadding);
}

// ---- framing

Bounds Thumbnail::BoundsMerged() const { return Norv::Extensions::ExtensionsSceneObject::GetMergedRenderBounds(object); }

// Starts at the centre of the bounds and steps back along the view direction. The padding must be
// smaller than the width and the height, or the divisions below give an infinite or negative
// distance.
Vector3 Thumbnail::GetCameraPosition(float cameraOffset) const {
  const Bounds box = BoundsMerged();
  const float radius = std::max({box.extents.x, box.extents.y, box.extents.z});
  const float width = float(pixelWidth), height = float(pixelHeight), padding = float(pixelPadding);
  const float tanVertical = std::tan(fieldOfViewVertical / 2 * Deg2Rad), tanHorizontal = width / height * tanVertical;
  // The padding counts for both sides together, and the tighter direction decides. With the
  // default 256 x 256 pixels, padding 16 and 38 degrees, both terms are 256 / 240 / tan(19°) =
  // 3.1, so a radius of 2 m gives 6.2 m.
  const float distance = radius * std::max(width / (width - padding) / tanHorizontal, height / (height - padding) / tanVertical);
  // In a wide view, the near side of the object is enlarged and needs more room. These values were found by trying.
  constexpr float normalView = 25;  // degrees; needs no extra room
  constexpr float degreesPerMeter = 35;
  // At 38 degrees this adds (38 - 25) / 35 = .37 m. Below 25 degrees the term is negative and
  // brings the camera closer.
  const float extraDistance = (fieldOfViewVertical - normalView) / degreesPerMeter + cameraOffset;
  return box.center + Euler(-angleX, angleY, 0) * Vector3Forward * (distance + extraDistance);
}

void Thumbnail::SetCamera(Camera& camera, float cameraOffset) const {
  // The position must come first, as LookAt derives the rotation from it.
  camera.object->Transform()->SetPosition(GetCameraPosition(cameraOffset));
  camera.object->Transform()->LookAt(BoundsMerged().center);
  camera.fieldOfView = fieldOfViewVertical;
  camera.nearPlane = .1f;
  // The far side of the object must lie within these 20 m, including cameraOffset, or it is cut
  // off.
  camera.farPlane = 20;
}

// ---- pictures

namespace {

// A temporary camera that renders the given layers in front of a plain background.
class Studio {
 public:
  const Ref<Camera> camera = SceneObject::Create("Thumbnail camera")->Add<Camera>();

  Studio(int width, int height, int layers, Color background) : picture(RenderTexture::Create(width, height, {.samples = 8})) {
    camera->SetEnabled(false);
    camera->target = picture.get();
    camera->cullingMask = layers;
    camera->clear = Camera::Clear::Color;
    camera->background = background;
  }
  // Runs before the members are destroyed, so the render target still exists while the camera
  // goes. Children of the camera object, such as the label's canvas, go with it.
  ~Studio() { camera->object->Destroy(); }
  Studio(const Studio&) = delete;
  Studio& operator=(const Studio&) = delete;
  Owned<Texture> Render() {
    camera->Render();
    return picture->Read();
  }

 private:
  const Owned<RenderTexture> picture;
};

// Replaces all lights of the scene by a white sun from the left.
class StudioLight {
 public:
  StudioLight() {
    // Iterates over a copy, since switching a light off may change the list of running lights.
    for (Light* light : std::vector(Light::Running())) {
      disabledLights.emplace_back(light);
      light->SetEnabled(false);
    }
    // Created after the loop, so that the sun isn't switched off with the others.
    sun = SceneObject::Create("Thumbnail light")->Add<Light>();
    sun->object->Transform()->SetEulerAngles({50, -30, 0});
    sun->intensity = .6f;  // brighter light would overexpose white cars
  }
  ~StudioLight() {
    sun->object->Destroy();
    for (const Ref<Light>& light : disabledLights) light->SetEnabled(true);
  }
  StudioLight(const StudioLight&) = delete;
  StudioLight& operator=(const StudioLight&) = delete;

 private:
  std::vector<Ref<Light>> disabledLights;
  Ref<Light> sun;
};

}  // namespace

// The longer side counts: 512 x 256 gives 25.6, rounded to 26.
int ThumbnailGenerator::GetPadding(int width, int height) { return int(std::nearbyint(float(std::max(width, height)) * .05f)); }

Owned<Texture> ThumbnailGenerator::Create(const Thumbnail& framing, Color background, float cameraOffset) {
  ColorGradeManager::Instance()->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_garage);  // stays active: see the header
  Studio studio(framing.pixelWidth, framing.pixelHeight, LayerMasks::RTT, background);
  const StudioLight light;
  framing.SetCamera(*studio.camera, cameraOffset);
  // The object moves to a layer of its own meanwhile, so that the camera sees nothing else.
  std::vector<std::pair<SceneObject*, int>> layers;
  for (const Ref<MeshRenderer>& renderer : framing.object->All<MeshRenderer>(Scope::Descendants)) {
    // Remembers the layer before it is overwritten, for the loop after the rendering.
    layers.emplace_back(renderer->object, renderer->object->layer);
    renderer->object->layer = Layers::RTT;
  }
  for (const Ref<FxLightFlare>& flare : framing.object->All<FxLightFlare>(Scope::Descendants))
    flare->ValidateToCamera(studio.camera, /*angleScale=*/1);  // sets the glow of the lamps for this camera
  // Must run while the objects are still on the RTT layer, the only one in the studio camera's
  // mask.
  Owned<Texture> picture = studio.Render();
  for (const auto& [object, layer] : layers) object->layer = layer;
  return picture;
}

Owned<Texture> ThumbnailGenerator::Create(Color background, int width, int height, Camera& camera) {
  camera.clear = Camera::Clear::Color;
  camera.background = background;
  const int layers = std::exchange(camera.cullingMask, -1);  // all layers
  Owned<Texture> picture = Render(camera, width, height);
  // Only the mask is restored; the clear mode stays at Color, like the background.
  camera.cullingMask = layers;
  return picture;
}

Owned<Texture> ThumbnailGenerator::Render(Camera& camera, int width, int height) {
  const Owned<RenderTexture> picture = RenderTexture::Create(width, height, {.samples = 8});
  const Ref<RenderTexture> previousTarget = std::exchange(camera.target, picture.get());
  camera.Render();
  // The render texture ends with this function, so the camera must get its old target back first.
  camera.target = previousTarget;
  return picture->Read();
}

Owned<Texture> ThumbnailGenerator::RenderLabel(int width, int height, const std::string& label) {
  // An empty layer mask keeps the scene out of the picture; the text comes in through the canvas
  // bound to this camera.
  Studio studio(width, height, 0, {0, 0, 0, 0});
  const Ref<Canvas> canvas = SceneObject::Create("label", studio.camera->object)->Add<Canvas>();
  canvas->SetCamera(studio.camera);
  canvas->SetScaling({height, height}, 1);
  const Ref<TextLabel> text = SceneObject::Create("text", canvas->object)->Add<TextLabel>();
  RectOf(*text->object).Stretch();
  text->SetAlign({.5f, .5f});
  text->SetFontSize(float(height) * .7f);
  text->SetSmallest(4);
  text->SetText(label);
  // Brings the new canvas up to date now, because the picture is taken at once and not in a later
  // frame.
  Canvas::UpdateAll();
  return studio.Render();
}
