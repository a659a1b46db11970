/*
 * Passes calls on to particle systems and skips null ones. particlePause holds a single system and
 * calls Pause on it, while pauseParticles goes through a list and calls Play or Stop.
 */
#include "game/race/effects/pauseParticles.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"

REGISTER(particlePause);
REGISTER(pauseParticles);

void particlePause::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(particles);
  CALL(pause);
}
// Freezes existing particles.
void particlePause::pause() {
  if (particles) particles->Pause();
}

void pauseParticles::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(particles);
  CALL(PlayParticles);
  CALL(PauseParticles);
}
// PlayParticles and PauseParticles only switch the emission: existing particles burn out.
void pauseParticles::PlayParticles() {
  for (auto& system : particles)
    if (system) system->Play();
}
// Calls Stop rather than Pause, unlike particlePause::pause.
void pauseParticles::PauseParticles() {
  for (auto& system : particles)
    if (system) system->Stop();
}
