/*
 * Holds the constant table of engines and looks up a row by its name. MakeEngineSound fetches a
 * row here and hands it to Motor, which takes one cylinder from each letter of `firing`, so a
 * longer string also raises the firing rate at the same revolutions. An 'L' feeds the first
 * exhaust and other letters the second: in "LRRLRLLR" the left one fires at 0, 3, 5 and 6, with
 * uneven gaps of 3, 2, 1 and 2, while "LRLRLR" keeps both even. Volumes that a row leaves out stay
 * 0, which silences that part.
 */
#include "content/sounds/EngineTypes.h"
#include <algorithm>

namespace content::sounds {

// The values are chosen by ear.
// clang-format off
static constexpr EngineType engineTypes[] = {
    {.name = "MuscleOld", .firing = "LRRLRLLR", .idleRpm = 640, .topRpm = 5600, .pipeLength = 2.3f, .secondExhaustCut = 0.75f,
     .cylinderVariation = 0.3f, .firingVariation = 0.24f, .distortion = 2.6f, .muffler = 2600, .rasp = 0.35f,
     .gasNoise = 0.3f, .intake = 0.5f, .intakeHertz = 230, .clatter = 0.1f},
    {.name = "MuscleNew", .firing = "LRRLRLLR", .idleRpm = 720, .topRpm = 6600, .pipeLength = 1.9f, .secondExhaustCut = 0.7f,
     .cylinderVariation = 0.2f, .firingVariation = 0.17f, .distortion = 2.2f, .muffler = 3000, .rasp = 0.4f,
     .gasNoise = 0.28f, .intake = 0.45f, .intakeHertz = 290, .clatter = 0.05f,
     .whine = 0.05f, .whineOrder = 13.3f},
    {.name = "V6", .firing = "LRLRLR", .idleRpm = 760, .topRpm = 6800, .pipeLength = 1.6f,
     .cylinderVariation = 0.16f, .firingVariation = 0.13f, .distortion = 1.6f, .muffler = 3000, .rasp = 0.5f,
     .gasNoise = 0.24f, .intake = 0.45f, .intakeHertz = 330, .clatter = 0.05f},
    {.name = "V8", .firing = "LRRLRLLR", .idleRpm = 760, .topRpm = 7400, .pipeLength = 1.5f, .secondExhaustCut = 0.65f,
     .cylinderVariation = 0.13f, .firingVariation = 0.12f, .distortion = 1.9f, .muffler = 3600, .rasp = 0.55f,
     .gasNoise = 0.26f, .intake = 0.4f, .intakeHertz = 350, .clatter = 0.04f},
    {.name = "V10", .firing = "LRLRLRLRLR", .idleRpm = 900, .topRpm = 8600, .pipeLength = 1.24f, .secondExhaustCut = 0.65f,
     .cylinderVariation = 0.13f, .firingVariation = 0.09f, .distortion = 1.8f, .muffler = 4200, .rasp = 0.7f,
     .gasNoise = 0.24f, .intake = 0.45f, .intakeHertz = 420, .clatter = 0.03f},
    {.name = "V12", .firing = "LRLRLRLRLRLR", .idleRpm = 900, .topRpm = 8900, .pipeLength = 1, .secondExhaustCut = 0.65f,
     .cylinderVariation = 0.1f, .firingVariation = 0.08f, .distortion = 1.7f, .muffler = 4300, .rasp = 0.7f,
     .gasNoise = 0.28f, .intake = 0.4f, .intakeHertz = 470, .clatter = 0.02f},
    {.name = "Import", .firing = "LLLL", .idleRpm = 820, .topRpm = 7600, .pipeLength = 1.5f,
     .cylinderVariation = 0.1f, .firingVariation = 0.12f, .distortion = 1.5f, .muffler = 3000, .rasp = 0.6f,
     .gasNoise = 0.26f, .intake = 0.7f, .intakeHertz = 390, .clatter = 0.07f},
    {.name = "ImportTuned", .firing = "LLLL", .idleRpm = 950, .topRpm = 8300, .pipeLength = 1.2f,
     .cylinderVariation = 0.12f, .firingVariation = 0.16f, .distortion = 2.5f, .muffler = 3800, .rasp = 0.75f,
     .gasNoise = 0.42f, .intake = 0.6f, .intakeHertz = 450, .clatter = 0.06f,
     .whine = 0.035f, .whineOrder = 21.7f, .blowOffVolume = 0.8f},
    {.name = "ImportTunedAlt", .firing = "LLRR", .idleRpm = 850, .topRpm = 7700, .pipeLength = 1.7f,
     .cylinderVariation = 0.3f, .firingVariation = 0.18f, .distortion = 2.2f, .muffler = 3000, .rasp = 0.8f,
     .gasNoise = 0.36f, .intake = 0.5f, .intakeHertz = 310, .clatter = 0.06f,
     .whine = 0.035f, .whineOrder = 19.1f, .blowOffVolume = 0.6f},
    {.name = "HyperCar", .firing = "LRLRLRLR", .idleRpm = 1050, .topRpm = 9200, .pipeLength = 0.84f, .secondExhaustCut = 0.65f,
     .cylinderVariation = 0.09f, .firingVariation = 0.07f, .distortion = 2.2f, .muffler = 4600, .rasp = 0.75f,
     .gasNoise = 0.34f, .intake = 0.4f, .intakeHertz = 520, .clatter = 0.02f,
     .whine = 0.07f, .whineOrder = 15.1f, .blowOffVolume = 0.35f},
    {.name = "Truck", .firing = "LLLLLL", .idleRpm = 560, .topRpm = 2600, .pipeLength = 3.2f,
     .cylinderVariation = 0.14f, .firingVariation = 0.16f, .distortion = 2.4f, .muffler = 1900, .rasp = 0.35f,
     .gasNoise = 0.42f, .intake = 0.35f, .intakeHertz = 150, .clatter = 0.26f,
     .whine = 0.035f, .whineOrder = 38, .blowOffVolume = 0.5f},
};
// clang-format on

const EngineType* FindEngineType(std::string_view name) {
  // Compares whole names, with case, so "V1" doesn't find "V10"; the first match would win if a
  // name occurred twice. A name is more than a label: MakeEngineSound seeds its random numbers
  // with it, so renaming a row changes the variations between cylinders and firings. RevvingEngine
  // also asks for "MuscleNew" by name and would throw at its at(0) if that row were gone.
  const auto found = std::ranges::find(engineTypes, name, &EngineType::name);
  // The search in a plain array yields a pointer into it, which stays valid while the program runs
  // and which callers must not delete. A failed search yields the end, one past the last row,
  // which must not be read; as null, it lets MakeEngineSound return no layers for an unknown
  // engine.
  return found == std::end(engineTypes) ? nullptr : found;
}

}  // namespace content::sounds
