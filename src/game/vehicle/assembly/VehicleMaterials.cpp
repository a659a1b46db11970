/*
 * Gives the meshes of a built car their materials. Meshes are chosen by a marker in square
 * brackets in their name, and Assign sets the material on each match. Most materials come from the
 * shared cache, so whatever differs between cars, such as window tint, caliper colour or decal,
 * travels in a property block. The main paint is the exception: each car has its own copy, along
 * with a stored block that SetPaint rebuilds. The burnt and cracked states are laid over this
 * later and can be taken back.
 */
#include "game/vehicle/assembly/VehicleMaterials.h"
#include "game/data/sheets/cars/decal.h"
#include "game/data/sheets/cars/paint.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleMaterialCache.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "toolkit/assets/ResourceDirectory.h"

using engine::Material, engine::PropertyBlock, engine::Ref, engine::Shader;
using Cache = VehicleMaterialCache;
using Type = DPart::ePartType;

namespace KovraEngine::Vehicles {

static Ref<Material> LoadVehicleMaterial(const std::string& name) {
  return Cache::GetMaterial(ResourceDirectory::vehicleMaterial + name);
}

// Dereferenced without a check, so this component has to be on the same object as a Vehicle.
Vehicle& VehicleMaterials::Car() const { return *object->Get<Vehicle>(); }

void VehicleMaterials::ApplyMaterials() {
  SetPaint();
  SetCommonMaterials();
  SetOwnPaint(Type::Wing);
  SetOwnPaint(Type::Hood);
  SetWindows();
  SetCalipers();
}

// ---- markers

VehicleMaterials::Renderers VehicleMaterials::FilterMeshRenderers(
    const std::string& marker, const Renderers& renderers, MarkerMatch match) {
  // The closing bracket decides how strict the match is. "paint" as a whole gives "[paint]", which
  // doesn't occur in "[paintWing]". "body" as a beginning gives "[body", which also finds
  // "[bodyLower]".
  const std::string bracket = "[" + marker + (match == MarkerMatch::Whole ? "]" : "");
  const auto contains = [&](const std::string& name) { return name.find(bracket) != std::string::npos; };
  Renderers found;
  for (Ref<engine::MeshRenderer> renderer : renderers) {
    // The mesh is checked first because its name is read below. Objects with the tag keep the
    // material that they have.
    if (!renderer || !renderer->mesh || renderer->object->tag == IGNORE_MATERIAL_TAG) continue;
    if (contains(renderer->mesh->name) || contains(renderer->object->name)) found.push_back(renderer);
  }
  return found;
}

void VehicleMaterials::Assign(
    const std::string& marker, Ref<Material> material, const PropertyBlock& properties, MarkerMatch match) {
  Vehicle& vehicle = Car();
  for (Ref<engine::MeshRenderer> renderer : FilterMeshRenderers(marker, vehicle.MeshRenderers(), match)) {
    renderer->receivesShadow = vehicle.BuildOptions().Environment != DLevel::eEnvironment::Garage;
    renderer->castsShadow = false;  // a simplified mesh casts the car's shadow
    renderer->SetSharedMaterial(material);
    renderer->SetPropertyBlock(properties);
  }
}

// ---- paint

static Ref<Shader> PaintShader(const Vehicle& vehicle) {
  // The order matters: a ghost gets its own shader wherever it is shown, and the quality setting
  // only counts in the garage.
  if (vehicle.BuildOptions().Purpose == DPurpose::ePurpose::ghost) return Shader::Find("Kovra/CarPaintGhost");
  if (vehicle.BuildOptions().Environment != DLevel::eEnvironment::Garage) return Shader::Find("Kovra/VF_Shadows_CarPaint");
  return Shader::Find(vehicle.Allows(&DQuality::highQualityShader) ? "Kovra/CarPaintHigh" : "Kovra/CarPaintLow");
}

void VehicleMaterials::SetPaint() {
  Vehicle& vehicle = Car();
  const Row<DPart> paint = vehicle.Visuals()->GetPart(Type::Paint);
  // Without a paint, the method ends before it changes anything. SetDecal relies on this check.
  if (!paint) return;
  const Ref<Material> source = Cache::GetMaterialWithShader(PaintShader(vehicle), ResourceDirectory::vehiclePaint + paint->id);
  if (!source) return engine::LogError("[VehicleMaterials] Paint not found: " + paint->id);
  // Makes a new copy only if the shader or the paint has changed. Otherwise the present copy
  // stays, with whatever has been set on it since.
  if (!mPaintMaterial || mPaintMaterial->GetShader() != source->GetShader() || mPaintMaterialId != paint->id) {
    mPaintMaterial = source->Copy();  // a copy, so that the paint of this car can glow without that of other cars
    mPaintMaterialId = paint->id;
  }
  // Must follow each replacement, or the vehicle would still refer to the previous copy.
  vehicle.PaintMaterial = mPaintMaterial.get();

  // The block is rebuilt below without the burnt texture, so the flag has to match. If it stayed
  // true, SetPaintBurntState(true) would return early and the car would keep looking new.
  mPaintIsBurnt = false;
  // Emptied first, so that nothing remains of an earlier ghost look or decal. It is applied once,
  // after both have filled it.
  mPaintPropertyBlock.Clear();
  if (vehicle.BuildOptions().Purpose == DPurpose::ePurpose::ghost) SetGhostLook();
  SetDecal();
  ApplyPaintMaterialPropertyBlock();
}

void VehicleMaterials::ApplyPaintMaterialPropertyBlock() { Assign("paint", mPaintMaterial.get(), mPaintPropertyBlock); }

// Covers the car with a moving grid in the complementary colour of its paint.
void VehicleMaterials::SetGhostLook() {
  constexpr float gridRepetitions = 25;  // of the texture, lengthwise and crosswise
  constexpr float scrollSpeed = 2;       // repetitions per second
  constexpr float waveFrequency = 5;     // of the light that runs along the car
  const engine::Color paint = mPaintMaterial->GetColor("_MainColor");
  mPaintPropertyBlock.SetTexture("_GhostTex", Cache::GetTexture(ResourceDirectory::vehiclePaint + "Textures/GhostGrid"));
  mPaintPropertyBlock.SetVector("_GhostTex_ST", {gridRepetitions, gridRepetitions, 0, 0});
  // The complement of each channel: a paint of (0.2, 0.5, 1) gives a grid of (0.8, 0.5, 0).
  mPaintPropertyBlock.SetColor("_GhostColor", {1 - paint.r, 1 - paint.g, 1 - paint.b, 1});
  mPaintPropertyBlock.SetFloat("_GhostScroll", scrollSpeed);
  mPaintPropertyBlock.SetFloat("_GhostSin", waveFrequency);
}

void VehicleMaterials::SetDecal() {
  VehicleVisuals& visuals = *Car().Visuals();
  const Row<Data_CarsTypes::Decal> decal = visuals.GetPart<Data_CarsTypes::Decal>(Type::Decal);
  const Row<Data_CarsTypes::Paint> paint = visuals.GetPart<Data_CarsTypes::Paint>(Type::Paint);
  // An empty slot and the "none" part both mean that there is no decal.
  const bool hasDecal = decal && Row<DPart>(decal) != DPart::GetNonePart(Type::Decal);
  // The strengths of paint and decal are multiplied, so 0.5 and 0.8 give 0.4. Without a decal, the
  // explicit 0 hides whatever the material itself has as its decal.
  mPaintPropertyBlock.SetFloat("_DecalPower", hasDecal ? paint->decalPower * decal->decalPower : 0);
  mPaintPropertyBlock.SetFloat("_DecalChannel", hasDecal ? float(decal->uvMap) : 0);
  if (!hasDecal) return;
  mPaintPropertyBlock.SetVector("_DecalMap_ST", decal->uv);
  // With an override, several decals can use one texture and differ only in position or strength.
  const std::string path = ResourceDirectory::vehicleDecal + (decal->overrideTexture.empty() ? decal->id : decal->overrideTexture);
  if (Ref<engine::Texture> texture = Cache::GetTexture(path)) mPaintPropertyBlock.SetTexture("_DecalMap", texture);
  else engine::LogError("[VehicleMaterials] Decal texture not found: " + path);
}

void VehicleMaterials::SetPaintBurntState(bool isBurnt) {
  // Does nothing before the first SetPaint, or if the state stays the same.
  if (!mPaintMaterial || isBurnt == mPaintIsBurnt) return;
  mPaintIsBurnt = isBurnt;
  // The stored block doesn't contain the burnt texture, so applying it again brings the normal
  // paint back.
  if (!isBurnt) return ApplyPaintMaterialPropertyBlock();
  constexpr float repetitions = 1.4f;  // of the texture
  // Works on a copy, because the stored block is needed to undo this.
  PropertyBlock burntPaint = mPaintPropertyBlock;
  burntPaint.SetTexture("_MainTex", Cache::GetTexture(ResourceDirectory::vehiclePaint + "Textures/Burnt"));
  burntPaint.SetVector("_MainTex_ST", {repetitions, repetitions, 0, 0});
  Assign("paint", mPaintMaterial.get(), burntPaint);
}

// ---- own paints of wings and hoods

std::string VehicleMaterials::OwnPaintMarker(DPart::ePartType type) {
  // For a wing this gives "paintWing", so the meshes need "[paintWing]" in their name.
  return "paint" + std::string(engine::EnumNames<DPart::ePartType>::Of(type));
}

void VehicleMaterials::SetOwnPaint(DPart::ePartType type) {
  std::string name;
  // Parts that name no paint of their own are left as they are.
  if (TryGetMaterialNameFromPart(Car().Visuals()->GetPart(type), name))
    Assign(OwnPaintMarker(type), Cache::GetMaterial(ResourceDirectory::vehiclePaint + name));
}

bool VehicleMaterials::TryGetMaterialNameFromPart(Row<DPart> part, std::string& materialName) {
  // The name follows the first "#" of the id: "wing1#red" gives "red". Null, an id without "#" and
  // one that ends with it all give an empty name and false.
  const size_t separator = part ? part->id.find('#') : std::string::npos;
  materialName = separator == std::string::npos ? "" : part->id.substr(separator + 1);
  return !materialName.empty();
}

// ---- other materials

void VehicleMaterials::SetCommonMaterials() {
  Assign("body", LoadVehicleMaterial("material_body"), /*properties=*/{}, MarkerMatch::Beginning);
  Assign("tyre", LoadVehicleMaterial(Car().IsForRace() ? "material_tyre" : "material_tyre_garage"));
  // Each of these markers is also the end of its material's name.
  for (const std::string name : {"chrome", "carbon", "dish", "licence", "glass", "lights", "barrelSilver", "rimLogoHRE"})
    Assign(name, LoadVehicleMaterial("material_" + name));
}

void VehicleMaterials::SetCalipers() {
  const Vehicle& vehicle = Car();
  // Cars with drum brakes have no calipers to colour, and lower quality settings leave them out
  // too.
  if (!vehicle.CarData || vehicle.CarData->usesDrumBrake || !vehicle.Allows(&DQuality::discBrakes)) return;
  PropertyBlock properties;
  properties.SetColor("_Color", vehicle.CarData->caliperColor);
  Assign("caliper", LoadVehicleMaterial("material_caliper"), properties);
}

// "cracked" marks the windows that break in a crash. Until then, they look like the others.
void VehicleMaterials::SetWindows() {
  const Ref<Material> glass = Cache::GetWindowMaterial(Car().BuildOptions().Environment);
  for (const char* marker : {"window", "cracked"}) Assign(marker, glass, WindowTint(glass));
}

void VehicleMaterials::SetWindowCrackedState(bool isCracked) {
  const Ref<Material> glass = Cache::GetWindowMaterial(Car().BuildOptions().Environment);
  // Starts from the tint alone in both cases, so mending a window just means applying the block
  // without the cracked texture.
  PropertyBlock properties = WindowTint(glass);
  if (isCracked)
    properties.SetTexture("_MainTex", Cache::GetTexture(ResourceDirectory::vehicleMaterial + "material_windowCracked"));
  // Models without such pieces may mark them with the whole name of their material instead.
  const bool hasMarkedPieces = !FilterMeshRenderers("cracked", Car().MeshRenderers()).empty();
  // The fallback looks for "[material_cracked]", which the search for "[cracked]" doesn't find.
  Assign(hasMarkedPieces ? "cracked" : "material_cracked", glass, properties);
}

PropertyBlock VehicleMaterials::WindowTint(Ref<Material> glass) const {
  PropertyBlock properties;
  const Row<DCar> car = Car().CarData;
  if (!glass || !car) return properties;
  const char* tint = glass->HasProperty("_MainColor") ? "_MainColor" : "_Color";  // the name depends on the shader
  engine::Color color = glass->GetColor(tint);
  // Only the opacity comes from the car; the colour stays that of the glass. It is set in the
  // block because cars in the same environment share the glass.
  color.a = car->windowTint;
  properties.SetColor(tint, color);
  return properties;
}

// An unknown path changes nothing. Unlike Assign, this ignores markers and the tag, so it also
// reaches meshes that otherwise keep their own material.
void VehicleMaterials::SetMaterialToAllRenderers(const std::string& materialPath) {
  const Ref<Material> material = Cache::GetMaterial(materialPath);
  if (!material) return;
  for (Ref<engine::MeshRenderer> renderer : Car().MeshRenderers()) {
    if (!renderer || renderer->object->name == "shadowDummy") continue;  // see DriftCar::VerifyShadowLayer
    renderer->SetSharedMaterial(material);
    // Empties the block, so that colours and textures meant for the previous material don't show
    // on this one.
    renderer->SetPropertyBlock({});
  }
}

}  // namespace KovraEngine::Vehicles
