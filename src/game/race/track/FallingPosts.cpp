/*
 * Knocks down posts that the player's car drives into. Each frame moves the posts that are already
 * flying, then compares the posts of the car's current piece of road with a box around the car. A
 * hit stores the post's foot in fallen, which makes the shader leave out the drawn post and also
 * keeps it from being hit again, and throws a separate object in its place. These objects are
 * reused once their flight is over.
 */
#include "game/race/track/FallingPosts.h"
#include "core/LooksRandom.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Material.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::AngleAxis, engine::Normalized, engine::ParticleSystem, engine::PropertyId, engine::RandomGenerator, engine::Reach,
    engine::Ref, engine::Resources, engine::SceneObject, engine::ShaderGlobals, engine::Transform, engine::Vector2, engine::Vector3,
    engine::Vector3Up, engine::Vector4;

namespace KovraEngine {

REGISTER(PostsOfPiece);
REGISTER(FallingPosts);

// The kind is the index, so the looks have to be in the order of Post::Kind. The name also selects
// the prefab that Throw loads.
const PostLook& LookOf(Post::Kind kind) {
  static constexpr PostLook looks[] = {
      {"lamp", 8, .5f}, {"tree", 8, .6f}, {"bollard", .9f, .25f}, {"snowPole", 2.6f, .2f}, {"marker", 1.7f, .15f}};
  return looks[size_t(kind)];
}

void PostsOfPiece::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(posts);
  FIELD(bridges);
}

// The last ones that fell, which surface.vert leaves out.
static void LeaveOut(const std::array<Vector2, 4>& feet) {
  static const PropertyId first = "_FallenPosts", second = "_FallenPostsBefore";
  ShaderGlobals().SetVector(first, Vector4(feet[0], feet[1]));
  ShaderGlobals().SetVector(second, Vector4(feet[2], feet[3]));
}

// The shader's globals outlast this component, so they are moved far away; otherwise posts near
// the old feet would stay left out.
void FallingPosts::AtDisable() {
  fallen.fill(Vector2(nowhere));
  LeaveOut(fallen);
}

void FallingPosts::EachFrame() {
  // Comes before the early returns, so that posts finish their flight even if the car is slow or
  // gone.
  Fly(Timers::GameDT());
  const Ref<DriftCar> car = GameEngine::PlayerCar();
  const Ref<TrackPiece> piece = car ? car->CurrentTrackPiece() : nullptr;
  if (!piece || !car->Handling() || Timers::GameDT() <= 0) return;
  constexpr float halfWidth = 1.05f, halfLength = 2.3f, high = 2, slowest = 8;  // m; m/s
  if (car->Handling()->VelocityMagnitude() < slowest) return;
  const Transform& place = *car->object->Transform();
  const Ref<PostsOfPiece> its = piece->object->Get<PostsOfPiece>();
  if (!its) return;
  for (const Post& post : its->posts) {
    const Vector3 foot = post.foot + piece->Entrance->Position(), off = place.InverseTransformPoint(foot);
    // In the car's space, the box is 2.1 m wide and 4.6 m long. A foot at x .9 and z 2 is hit, one
    // at x 1.2 is not.
    if (std::abs(off.x) > halfWidth || std::abs(off.z) > halfLength || off.y < -high || off.y > 1) continue;
    const Vector2 onMap(foot.x, foot.z);
    // An exact comparison works because the foot is computed from the same values each time, as
    // long as the piece doesn't move.
    if (std::ranges::find(fallen, onMap) == fallen.end()) KnockDown(post, foot, *car);
  }
}

void FallingPosts::KnockDown(const Post& post, Vector3 foot, DriftCar& car) {
  // Works as a ring: the fifth post has index 4 % 4 = 0 and replaces the oldest.
  fallen[next++ % fallen.size()] = Vector2(foot.x, foot.z);
  LeaveOut(fallen);
  const PostLook& look = LookOf(post.kind);
  SceneObject& thing = Throw(look, foot, car);
  for (const Ref<ParticleSystem>& leaves : thing.All<ParticleSystem>(Reach::Below)) leaves->Play();
  auto& sounds = Data_Audio::sounds();
  const Row<DAudio> sound =
      post.kind == Post::Kind::Tree ? Row<DAudio>(sounds.CarCollisionVegetation()) : Row<DAudio>(sounds.CarCollisionBarrel());
  sound->Play(&thing);
  sound->SetParameter("force", look.hard, &thing);
  car.SparksHitCollision(look.hard, foot + Vector3Up * .4f);
  if (const Ref<CarCamera> camera = GameEngine::Instance()->Camera()) camera->HitSmashable(look.hard);
}

// Ahead of the car and aside, its top first: seen as it flies, never between car and camera.
SceneObject& FallingPosts::Throw(const PostLook& look, Vector3 foot, const DriftCar& car) {
  auto free =
      std::ranges::find_if(flying, [&](const Flying& each) { return !each.thing->IsActive() && each.thing->name == look.name; });
  if (free == flying.end()) {
    const Ref<SceneObject> made = Resources::Load<SceneObject>("Track/FallingPosts/" + std::string(look.name))->Copy(object);
    // The search above finds reusable objects by this name, so the copy must carry it.
    made->name = look.name;
    free = flying.insert(flying.end(), {made});
  }
  RandomGenerator& dice = LooksRandom();
  const Transform& place = *car.object->Transform();
  const float side = std::copysign(1.f, place.InverseTransformPoint(foot).x);
  free->thing->SetActive(true);
  free->thing->Transform()->SetPositionAndRotation(foot + Vector3Up * (look.height * postTurnsAbout), place.Rotation());
  // At 20 m/s, the post flies ahead at 24 to 27 m/s, so the car doesn't catch up with it at once.
  free->velocity = car.Handling()->velocity() * dice.Range(1.2f, 1.35f) + place.Right() * (side * dice.Range(10.f, 14.f)) +
      Vector3Up * dice.Range(5.f, 8.f);
  free->axis = Normalized(place.Right() - place.Forward() * (side * dice.Range(.2f, .6f)));
  free->spin = dice.Range(250.f, 400.f);
  free->ground = foot.y;
  free->time = 0;
  return *free->thing;
}

void FallingPosts::Fly(float delta) {
  constexpr float gravity = 14, drag = .1f, longest = 2;  // m/s²; share in a second; s
  constexpr float lies = .4f, bounces = .4f;              // m above the ground; share of its speed
  for (Flying& each : flying) {
    if (!each.thing->IsActive()) continue;
    if ((each.time += delta) > longest) {
      each.thing->SetActive(false);
      continue;
    }
    each.velocity = each.velocity * (1 - drag * delta) - Vector3Up * (gravity * delta);
    Transform& place = *each.thing->Transform();
    place.SetPositionAndRotation(
        place.Position() + each.velocity * delta, AngleAxis(each.spin * delta, each.axis) * place.Rotation());
    // Falling at 5 m/s, it rises again at 2 m/s. Without the check of the direction, a post still
    // below this height would be turned back down in the next frame.
    if (place.Position().y < each.ground + lies && each.velocity.y < 0) each.velocity.y *= -bounces;
  }
}

}  // namespace KovraEngine
