/*
 * Poses the objects below a root, found by name. take records them and how they are at rest; then
 * rest, pose and turn work on the pose in now, and show writes it to the objects. With a share
 * below 1, show mixes from the pose that keepPose last stored. Joints that no clip or turn has
 * ever touched are left alone.
 */
#include "engine/figures/Rig.h"

namespace engine {

void Rig::take(Object& root) {
  *this = {};
  auto visit = [&](auto& self, Object& object) -> void {
    Pose rest{object.localPosition(), object.localRotation(), object.localScale()};
    // Only the first object of a name becomes a joint; a later one is passed over, but its
    // children are still visited.
    if (m_Names.emplace(object.name(), int(m_Joints.size())).second)
      m_Joints.push_back({Ref<Object>(&object), rest, rest, rest, rest});
    for (auto& child : object.children()) self(self, *child);
  };
  for (auto& child : root.children()) visit(visit, *child);
}

const std::vector<int>& Rig::placesOf(const Clip& clip) {
  auto [known, isNew] = m_Places.try_emplace(&clip);
  if (!isNew) return known->second;
  for (auto& track : clip.tracks) {
    auto found = m_Names.find(track.object);
    known->second.push_back(found == m_Names.end() ? -1 : found->second);
    // Stays set after the clip is over, so that show also brings the joint back to rest under a
    // clip that doesn't move it.
    if (found != m_Names.end()) m_Joints[size_t(found->second)].isMoved = true;
  }
  return known->second;
}

void Rig::rest() {
  for (Joint& joint : m_Joints) joint.now = joint.rest;
}

void Rig::pose(const Clip& clip, float time) {
  auto& places = placesOf(clip);
  for (size_t i = 0; i < clip.tracks.size(); i++) {
    if (places[i] < 0) continue;
    Joint& joint = m_Joints[size_t(places[i])];
    Vector3 value = clip.valueAt(clip.tracks[i], time);
    switch (clip.tracks[i].kind) {
      // Each value starts from rest, not from now: two tracks of one kind on the same joint don't
      // add up, the later one wins.
      case Clip::Track::Kind::At: joint.now.at = joint.rest.at + value; break;
      case Clip::Track::Kind::Turn: joint.now.turn = joint.rest.turn * Quaternion::degrees(value); break;
      case Clip::Track::Kind::Size: joint.now.size = joint.rest.size * value; break;
    }
  }
}

void Rig::turn(std::string_view name, float degrees) {
  if (degrees == 0) return;
  auto found = m_Names.find(name);
  if (found == m_Names.end()) return;
  Joint& joint = m_Joints[size_t(found->second)];
  // Multiplied from the left, it turns about the parent's upright axis, however the joint is bent.
  // It has to follow pose, which would overwrite it.
  joint.now.turn = Quaternion::about(Vector3::up(), degrees) * joint.now.turn;
  joint.isMoved = true;
}

void Rig::keepPose() {
  for (Joint& joint : m_Joints) joint.kept = joint.shown;
}

void Rig::show(float share) {
  for (Joint& joint : m_Joints) {
    if (!joint.isMoved || !joint.object) continue;
    joint.shown = joint.now;
    if (share < 1) {
      joint.shown.at = mix(joint.kept.at, joint.now.at, share);
      joint.shown.turn = mix(joint.kept.turn, joint.now.turn, share);
      joint.shown.size = mix(joint.kept.size, joint.now.size, share);
    }
    joint.object->setLocalPosition(joint.shown.at);
    joint.object->setLocalRotation(joint.shown.turn);
    if (!(joint.shown.size == joint.object->localScale())) joint.object->setLocalScale(joint.shown.size);
  }
}

}  // namespace engine
