#include "game/vehicle/assembly/VehicleMaterials.h"
#include "engine/core/Text.h"
#include "game/data/sheets/cars/decal.h"
#include "game/data/sheets/cars/paint.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleMaterialCache.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "toolkit/assets/ResourceDirectory.h"

using engine::Material, engine::PropertyBlock, engine::PropertyId, engine::Ref, engine::Shader;
using Cache = VehicleMaterialCache;
using Type = DPart::ePartType;

namespace KovraEngine::Vehicles {

static Ref<Material> LoadVehicleMaterial(const std::string& name) {
  return Cache::GetMaterial(ResourceDirectory::vehicleMaterial + name);
}

VehicleMaterials::Renderers VehicleMaterials::FilterMeshRenderers(const std::string& marker, const Renderers& renderers) {
  const std::string bracket = "[" + marker + "]";
  Renderers found;
  for (Ref<engine::MeshRenderer> renderer : renderers) {
    if (!renderer || !renderer->mesh || renderer->object->tag == IGNORE_MATERIAL_TAG) continue;
    const bool isMarked =
        renderer->mesh->name.find(bracket) != std::string::npos || renderer->object->name.find(bracket) != std::string::npos;
    if (isMarked) found.push_back(renderer);
  }
  return found;
}

void VehicleMaterials::Assign(const std::string& marker, Ref<Material> material, const PropertyBlock& block) {
  Ref<Vehicle> vehicle = object->Get<Vehicle>();
  for (Ref<engine::MeshRenderer> renderer : FilterMeshRenderers(marker, vehicle->MeshRenderers())) {
    renderer->receivesShadow = vehicle->BuildOptions().Environment != DLevel::eEnvironment::Garage;
    renderer->castsShadow = false;  // a simplified mesh casts the car's shadow
    renderer->SetSharedMaterial(material);
    renderer->SetPropertyBlock(block);
  }
}

void VehicleMaterials::ApplyMaterials() {
  Vehicle& vehicle = *object->Get<Vehicle>();
  VehicleVisuals& visuals = *vehicle.Visuals();
  SetPaint(visuals);
  Assign("tyre", LoadVehicleMaterial(vehicle.IsForRace() ? "material_tyre" : "material_tyre_garage"), {});
  // Each of these texts is the marker in the names of the car's pieces, and also the end of the material's name.
  for (const char* id : {"body", "chrome", "carbon", "dish", "licence", "glass", "lights", "barrelSilver", "rimLogoHRE"})
    Assign(id, LoadVehicleMaterial(std::string("material_") + id), {});
  SetOwnPaint(visuals, Type::Wing);
  SetOwnPaint(visuals, Type::Hood);
  Ref<Material> glass = Cache::GetWindowMaterial(vehicle.BuildOptions().Environment);
  // "cracked" marks the window that breaks in a crash. Until then, it looks like the others.
  for (const char* id : {"window", "cracked"}) Assign(id, glass, WindowProperties(glass));
  if (vehicle.CarData && !vehicle.CarData->usesDrumBrake && vehicle.Allows(&DQuality::discBrakes)) {
    PropertyBlock caliper;
    caliper.SetColor("_Color", vehicle.CarData->caliperColor);
    Assign("caliper", LoadVehicleMaterial("material_caliper"), caliper);
  }
}

void VehicleMaterials::SetOwnPaint(VehicleVisuals& visuals, DPart::ePartType type) {
  std::string name;
  if (!TryGetMaterialNameFromPart(visuals.GetPart(type), name)) return;
  Assign("paint" + std::string(engine::EnumNames<DPart::ePartType>::Of(type)),
      Cache::GetMaterial(ResourceDirectory::vehiclePaint + name), {});
}
bool VehicleMaterials::TryGetMaterialNameFromPart(Row<DPart> part, std::string& materialName) {
  const size_t separator = part ? part->id.find('#') : std::string::npos;
  materialName = separator == std::string::npos ? "" : part->id.substr(separator + 1);
  return !materialName.empty();
}

// ---- paint

static Ref<Shader> PaintShader(Vehicle& vehicle) {
  if (vehicle.BuildOptions().Purpose == DPurpose::ePurpose::ghost) return Shader::Find("Kovra/CarPaintGhost");
  if (vehicle.BuildOptions().Environment != DLevel::eEnvironment::Garage) return Shader::Find("Kovra/VF_Shadows_CarPaint");
  return Shader::Find(vehicle.Allows(&DQuality::highQualityShader) ? "Kovra/CarPaintHigh" : "Kovra/CarPaintLow");
}

void VehicleMaterials::SetPaint(VehicleVisuals& visuals) {
  Row<DPart> paint = visuals.GetPart(Type::Paint);
  if (!paint) return;
  Vehicle& vehicle = *object->Get<Vehicle>();
  Ref<Material> source = Cache::GetMaterialWithShader(PaintShader(vehicle), ResourceDirectory::vehiclePaint + paint->id);
  if (!source) return engine::LogError("[VehicleMaterials] Paint not found: " + paint->id);
  if (!mPaintMaterial || mPaintMaterial->GetShader() != source->GetShader() || mPaintMaterialId != paint->id) {
    mPaintMaterial = source->Copy();  // a copy, so that the paint of this car can glow without that of other cars
    mPaintMaterialId = paint->id;
  }
  vehicle.PaintMaterial = mPaintMaterial.get();
  mPaintIsBurnt = false;
  mPaintPropertyBlock.Clear();
  if (vehicle.BuildOptions().Purpose == DPurpose::ePurpose::ghost) SetGhostLook();
  SetDecal(visuals);
  ApplyPaintMaterialPropertyBlock();
}
void VehicleMaterials::ApplyPaintMaterialPropertyBlock() {
  if (mPaintMaterial) Assign("paint", mPaintMaterial.get(), mPaintPropertyBlock);
}

// Covers the car with a moving grid in the complementary colour of its paint.
void VehicleMaterials::SetGhostLook() {
  constexpr float gridLines = 25, scrollSpeed = 2, waves = 5;  // numbers of repetitions, see the shader CarPaintGhost
  const engine::Color paint = mPaintMaterial->GetColor("_MainColor");
  mPaintPropertyBlock.SetTexture("_GhostTex", Cache::GetTexture(ResourceDirectory::vehiclePaint + "Textures/GhostGrid"));
  mPaintPropertyBlock.SetVector("_GhostTex_ST", {gridLines, gridLines, 0, 0});
  mPaintPropertyBlock.SetColor("_GhostColor", {1 - paint.r, 1 - paint.g, 1 - paint.b, 1});
  mPaintPropertyBlock.SetFloat("_GhostScroll", scrollSpeed);
  mPaintPropertyBlock.SetFloat("_GhostSin", waves);
}

void VehicleMaterials::SetDecal(VehicleVisuals& visuals) {
  Row<Data_CarsTypes::Decal> decal = visuals.GetPart<Data_CarsTypes::Decal>(Type::Decal);
  Row<Data_CarsTypes::Paint> paint = visuals.GetPart<Data_CarsTypes::Paint>(Type::Paint);
  const bool hasDecal = decal && Row<DPart>(decal.Get()) != DPart::GetNonePart(Type::Decal);
  mPaintPropertyBlock.SetFloat("_DecalPower", hasDecal ? paint->decalPower * decal->decalPower : 0);
  mPaintPropertyBlock.SetFloat("_DecalChannel", hasDecal ? float(decal->uvMap) : 0);
  if (!hasDecal) return;
  const std::string path = ResourceDirectory::vehicleDecal + (decal->overrideTexture.empty() ? decal->id : decal->overrideTexture);
  if (Ref<engine::Texture> texture = Cache::GetTexture(path)) mPaintPropertyBlock.SetTexture("_DecalMap", texture);
  else engine::LogError("[VehicleMaterials] Decal texture not found: " + path);
  mPaintPropertyBlock.SetVector("_DecalMap_ST", decal->uv);
}

// ---- glass

PropertyBlock VehicleMaterials::WindowProperties(Ref<Material> glass, bool isCracked) {
  PropertyBlock properties;
  Row<DCar> car = object->Get<Vehicle>()->CarData;
  if (glass && car) {
    const char* tint = glass->HasProperty("_MainColor") ? "_MainColor" : "_Color";  // the name depends on the shader
    engine::Color color = glass->GetColor(tint);
    color.a = car->windowTint;
    properties.SetColor(tint, color);
  }
  if (isCracked)
    properties.SetTexture("_MainTex", Cache::GetTexture(ResourceDirectory::vehicleMaterial + "material_windowCracked"));
  return properties;
}

void VehicleMaterials::SetWindowCrackedState(bool isCracked) {
  Ref<Vehicle> vehicle = object->Get<Vehicle>();
  Ref<Material> glass = Cache::GetWindowMaterial(vehicle->BuildOptions().Environment);
  // In some models, the pieces are named after their materials, so the marker is "material_cracked" instead of "cracked".
  const bool hasMarker = !FilterMeshRenderers("cracked", vehicle->MeshRenderers()).empty();
  Assign(hasMarker ? "cracked" : "material_cracked", glass, WindowProperties(glass, isCracked));
}

void VehicleMaterials::SetPaintBurntState(bool isBurnt) {
  if (!mPaintMaterial || isBurnt == mPaintIsBurnt) return;
  mPaintIsBurnt = isBurnt;
  PropertyBlock properties = mPaintPropertyBlock;
  if (isBurnt) {
    properties.SetTexture("_MainTex", Cache::GetTexture(ResourceDirectory::vehiclePaint + "Textures/Burnt"));
    constexpr float repetitions = 1.4f;  // of the texture
    properties.SetVector("_MainTex_ST", {repetitions, repetitions, 0, 0});
  }
  Assign("paint", mPaintMaterial.get(), properties);
}

void VehicleMaterials::SetMaterialToAllRenderers(const std::string& materialPath) {
  Ref<Material> material = Cache::GetMaterial(materialPath);
  if (!material) return;
  for (Ref<engine::MeshRenderer> renderer : object->Get<Vehicle>()->MeshRenderers())
    if (renderer && renderer->object->name != "shadowDummy") {  // see DriftCar::VerifyShadowLayer
      renderer->SetSharedMaterial(material);
      renderer->SetPropertyBlock({});
    }
}

}  // namespace KovraEngine::Vehicles
