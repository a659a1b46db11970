/*
 * Tests the recording and playback of drives without a car: the arrow keys move a target whose
 * path is recorded, and a second transform plays it back. EachFrame runs the state machine, in
 * which Space leads from Idle to Recording, then to Playback, and back to Idle. Recordings from
 * text, from the saved list and from smoothing all enter through StartPlayback, which resets the
 * time and the labels. Draw shows the window and shares playbackTime with EachFrame, so moving the
 * slider changes what is played next.
 */
#include "tools/replays/GhostReplayTesting.h"
#include "core/Timers.h"
#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "game/race/replays/LoessInterpolator.h"
#include "tools/DebugDraw.h"
#include "tools/Fields.h"

using engine::Input, engine::Key;

namespace KovraEngine::Replays {

static constexpr float eraseDuration = .2f;  // s that the key R erases

void GhostReplayTesting::AtFirstFrame() {
  if (!replayData.empty()) Play(replayData);
}

void GhostReplayTesting::Play(const std::string& base64) {
  try {
    const engine::Shared<Replay> replay = engine::MakeShared<Replay>();
    // If this throws, StartPlayback isn't reached, so whatever was being recorded or played goes
    // on.
    replay->Deserialize(base64);
    StartPlayback(replay);
  } catch (const std::exception& fault) {
    engine::LogError(std::string("Invalid recording: ") + fault.what());
  }
}

void GhostReplayTesting::StartPlayback(engine::Shared<Replay> replay) {
  trackingPoints.clear();
  replaySystem.StartPlayback(replay, playbackTransform, /*startTime=*/0);
  // The state is checked because StartPlayback can refuse a recording. Playback would otherwise
  // run on one that isn't playing.
  if (replaySystem.CurrentState() != ReplaySystem::State::Playing) {  // too short: ReplaySystem has logged that
    currentState = GhostState::Idle;
    return;
  }
  playbackTime = 0;
  currentState = GhostState::Playback;
  // Draw numbers these points by their index in the list, not by keyframe: 12 keyframes give
  // points at 0, 5 and 10, labelled 0, 1 and 2.
  constexpr size_t labelInterval = 5;  // keyframes
  // Every fifth keyframe gets a number in the scene.
  for (size_t i = 0; i < replay->Keyframes.size(); i += labelInterval) trackingPoints.push_back(replay->Keyframes[i].Position);
}

void GhostReplayTesting::StartRecording() {
  trackingPoints.clear();
  // Starts from a fresh ReplaySystem, so nothing of an earlier recording or playback carries over.
  replaySystem = {};
  replaySystem.StartRecording(targetTransform);
  recordingTime = 0;
  currentState = GhostState::Recording;
}

void GhostReplayTesting::ScrubTo(float progress) {
  // Has an effect only during playback. A progress of .25 in a recording of 40 s sets the time to
  // 10 s, which EachFrame then plays.
  if (currentState == GhostState::Playback) playbackTime = engine::Clamp01(progress) * replaySystem.Replay()->Duration();
}

// Smooths each coordinate over time by local regression: each value is replaced by that of a curve through its neighbours.
void GhostReplayTesting::Smooth() {
  constexpr size_t neighbors = 9;  // number of keyframes that are fitted together
  if (!replaySystem.IsReplayValid()) return;
  // The changes are made to a copy, which then replaces the current recording through
  // StartPlayback.
  const engine::Shared<Replay> smooth = engine::MakeShared<Replay>(*replaySystem.Replay());
  smooth->BuildSmoothedKeyframes();
  std::vector<ReplayKeyframe>& frames = smooth->Keyframes;
  if (frames.size() < neighbors) return;
  // The bandwidth is a fraction of all keyframes: 9 of 90 gives .1. The check above keeps it from
  // exceeding 1.
  const Utils::LoessInterpolator loess(/*bandwidth=*/float(neighbors) / float(frames.size()));
  std::vector<float> times, coordinates(frames.size());
  for (const ReplayKeyframe& frame : frames) times.push_back(frame.Timestamp);
  for (int axis = 0; axis < 3; ++axis) {
    // Each axis is copied out and smoothed separately against the same times, and only the
    // positions are written back; the timestamps stay as they are.
    std::ranges::transform(frames, coordinates.begin(), [=](const ReplayKeyframe& frame) { return frame.Position[axis]; });
    const std::vector<float> smoothed = loess.Smooth(times, coordinates, std::vector<float>(frames.size(), 1));
    for (size_t i = 0; i < frames.size(); ++i) frames[i].Position[axis] = smoothed[i];
  }
  StartPlayback(smooth);
}

void GhostReplayTesting::Record() {
  // Comes before Steer and the advance of the time, so that a keyframe joins the target's position
  // with the time at which it was reached.
  replaySystem.TryRecordKeyframe(recordingTime, /*car=*/nullptr, /*forceRecord=*/false);  // leaves most frames out
  Steer();
  recordingTime += Timers::GameDT();
  HandleRecordingKeys();  // called last, since it may end the recording
}

void GhostReplayTesting::HandleRecordingKeys() {
  // At most one of the keys acts per frame, with Space before R and R before T.
  if (Input::IsPressed(Key::Space)) {
    const engine::Shared<Replay> recorded = replaySystem.Replay();
    engine::LogInfo(recorded->SerializeToBase64());
    StartPlayback(recorded);
  } else if (Input::IsPressed(Key::R)) {
    replaySystem.EraseLastSeconds(eraseDuration);
    // Recording time goes back along with the erased keyframes, so that the next ones continue
    // from there instead of leaving a gap.
    recordingTime = replaySystem.CurrentTimestamp();
  } else if (Input::IsPressed(Key::T)) {
    replaySystem.EraseToClosestKeyframe(playbackTransform->Position());
    recordingTime = replaySystem.CurrentTimestamp();
    const std::vector<ReplayKeyframe>& remaining = replaySystem.Replay()->Keyframes;
    // Moves the target to the end of what is left, so that the path continues without a jump. If
    // nothing is left, the target stays where it is.
    if (!remaining.empty()) targetTransform->SetPosition(remaining.back().Position);
  }
}

void GhostReplayTesting::Steer() {
  constexpr float step = .2f;  // distance in m that the target moves in each frame while a key is held
  // Gives -1, 0 or 1; opposite keys held together cancel out. Two keys for a diagonal move the
  // target by about .28 m, since the direction isn't normalised.
  const auto axis = [](Key less, Key more) { return float(Input::IsHeld(more)) - float(Input::IsHeld(less)); };
  const engine::Vector3 direction(axis(Key::Left, Key::Right), 0, axis(Key::Down, Key::Up));
  targetTransform->SetPosition(targetTransform->Position() + direction * step);
}

void GhostReplayTesting::EachFrame() {
  if (ImGui::GetIO().WantTextInput) return;  // pauses everything, since the keys type text
  switch (currentState) {
    case GhostState::Idle:
      if (Input::IsPressed(Key::Space)) StartRecording();
      break;
    case GhostState::Recording: Record(); break;
    case GhostState::Playback:
      // The rest of this case still runs in this frame. Idle is handled from the next frame on, so
      // the same key press doesn't start a recording at once.
      if (Input::IsPressed(Key::Space)) currentState = GhostState::Idle;
      // Starts over at the end, so playback repeats until Space is pressed.
      if (replaySystem.IsComplete()) playbackTime = 0;
      replaySystem.Playback(playbackTime);
      playbackTime += Timers::GameDT();
      break;
  }
}

void GhostReplayTesting::Draw() {
  const DebugDraw debugDraw;
  for (size_t i = 0; i < trackingPoints.size(); ++i) debugDraw.Label(trackingPoints[i], std::to_string(i));
  BeginToolWindow("Recorder");
  ImGui::TextUnformatted(std::string(engine::EnumNames<GhostState>::Of(currentState)).c_str());
  ImGui::TextUnformatted(
      "Space: record, play, stop    Arrows: steer    R: erase the last 0.2 s    T: erase back to the playback marker");
  // The duration is read only during playback, when StartPlayback has accepted a recording. In
  // other states the slider stands at 0 and ScrubTo ignores it.
  float progress = currentState == GhostState::Playback ? playbackTime / replaySystem.Replay()->Duration() : 0;
  if (ImGui::SliderFloat("Time", &progress, 0, 1, "%.2f")) ScrubTo(progress);
  if (currentState == GhostState::Playback) {
    const engine::Vector3 velocity = replaySystem.Replay()->GetAverageVelocityAtTime(playbackTime, /*keyframeCount=*/5);
    ImGui::Text("%.1f m/s", double(engine::Magnitude(velocity)));
    ImGui::SameLine();
    if (ImGui::Button("Copy as text")) ImGui::SetClipboardText(replaySystem.Replay()->ToHumanReadableString(", ").c_str());
  }
  TextField("Recording", replayData, "Base64 text from the log");
  // Playing is possible in any state; it ends a recording in progress once the text has been read
  // successfully.
  if (ImGui::Button("Play") && !replayData.empty()) Play(replayData);
  ImGui::SameLine();
  if (ImGui::Button("Smooth")) Smooth();
  ImGui::Separator();
  // The list gets the current recording and a callback, through which a replay it hands over is
  // played like any other.
  savedReplays->Draw(replaySystem.Replay(), [this](engine::Shared<Replay> replay) { StartPlayback(replay); });
  ImGui::End();
}

}  // namespace KovraEngine::Replays
