#include "engine/figures/Animator.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/figures/Moves.h"

namespace engine {

COMPONENT(Animator)

void Animator::setMoves(std::string_view name) {
  m_Moves = name;
  m_Known = m_Moves.empty() ? nullptr : Moves::get(m_Moves);
  m_Values.clear();
  m_Layers.clear();
  if (!m_Known) return;
  for (const Moves::Value& value : m_Known->values) m_Values.push_back(value.first);
  m_Layers.resize(m_Known->layers.size());
}

// The value's place, or the one behind the last if these moves don't use it. There are about a dozen values: to look at
// each is faster than any map.
size_t Animator::placeOf(std::string_view value) const {
  size_t place = 0;
  while (place < m_Values.size() && m_Known->values[place].name != value) place++;
  return place;
}

void Animator::set(std::string_view name, float value) {
  if (const size_t place = placeOf(name); place < m_Values.size()) m_Values[place] = value;
}

float Animator::value(std::string_view name) const {
  const size_t place = placeOf(name);
  return place < m_Values.size() ? m_Values[place] : 0;
}

const std::string& Animator::state(size_t layer) const {
  static const std::string none;
  if (layer >= m_Layers.size() || m_Layers[layer].state < 0) return none;
  return m_Known->layers[layer].states[size_t(m_Layers[layer].state)].name;
}

void Animator::play(std::string_view state) {
  for (size_t layer = 0; layer < m_Layers.size(); layer++) {
    auto& states = m_Known->layers[layer].states;
    for (size_t i = 0; i < states.size(); i++)
      if (states[i].name == state) {
        enter(layer, int(i));
        m_Layers[layer].isForced = true;
      }
  }
}

void Animator::playClip(std::string_view clip) {
  m_Clip = Clip::get(clip);
  m_ClipTime = 0;
}

bool Animator::holds(const Move& move) const {
  return std::all_of(move.conditions.begin(), move.conditions.end(), [this](const Move::Condition& c) {
    float value = m_Values[c.value];
    return c.comparison == '>' ? value > c.number : c.comparison == '<' ? value < c.number : value == c.number;
  });
}

// The first state whose conditions hold. A state that a trigger started plays to its end, unless the conditions of an
// earlier state hold.
int Animator::choose(size_t index) {
  Layer& layer = m_Layers[index];
  auto& states = m_Known->layers[index].states;
  const Clip* clip = layer.state < 0 ? nullptr : layer.clip.get();
  bool isPlaying = clip && (clip->loops || layer.time < clip->length);
  if (layer.isForced && isPlaying) return layer.state;
  layer.isForced = false;
  for (int i = 0; i < int(states.size()); i++) {
    const Move& move = states[size_t(i)];
    if (!holds(move)) continue;
    if (move.trigger == Move::NONE) return i;
    if (std::exchange(m_Values[move.trigger], 0) != 0) {
      layer.state = -1;  // a state that is under way begins again
      return i;
    }
    if (i == layer.state && isPlaying) return i;
  }
  return -1;
}

// Chooses a clip at random, but not by engine::Random: the numbers that other code gets from that mustn't depend on how
// figures move.
static std::shared_ptr<const Clip> anyOf(const std::vector<std::shared_ptr<const Clip>>& clips) {
  static uint32_t s_Chance = 1;
  if (clips.size() > 1) s_Chance = s_Chance * 1664525 + 1013904223;
  return clips.empty() ? nullptr : clips[(s_Chance >> 16) % clips.size()];
}

void Animator::enter(size_t index, int state) {
  m_Layers[index] = {state};
  if (state >= 0) m_Layers[index].clip = anyOf(m_Known->layers[index].states[size_t(state)].clips);
  m_Rig.keepPose();
  m_Fading = 0;
  m_FadeTime = state < 0 ? 0.12f : m_Known->layers[index].states[size_t(state)].fade;
  if (state >= 0) entered(m_Known->layers[index].states[size_t(state)].name);
}

void Animator::tellCalls(const Clip& clip, float from, float to) {
  for (auto& call : clip.calls)
    if (call.time >= from && call.time < to) called(call.name);
}

void Animator::onFrame() {
  if (!m_State.empty()) play(std::exchange(m_State, ""));
  update(Time::delta());
}

void Animator::update(float seconds) {
  if (!m_Known && !m_Clip) return;
  if (m_Rig.isEmpty()) m_Rig.take(object());
  m_Rig.rest();
  if (m_Clip) {
    m_Rig.pose(*m_Clip, m_ClipTime = std::fmod(m_ClipTime + seconds, m_Clip->length + (m_Clip->loops ? 0 : 0.8f)));
    return m_Rig.show(1);
  }
  for (size_t i = 0; i < m_Layers.size(); i++) {
    if (int wanted = choose(i); wanted != m_Layers[i].state) enter(i, wanted);
    Layer& layer = m_Layers[i];
    const Move* move = layer.state < 0 ? nullptr : &m_Known->layers[i].states[size_t(layer.state)];
    if (!move || !layer.clip) continue;
    const Clip& clip = *layer.clip;
    m_Rig.pose(clip, layer.time);
    float from = layer.time;
    layer.time += seconds * (move->rateValue == Move::NONE ? move->rate : m_Values[move->rateValue]);
    if (layer.time < 0) layer.time += clip.length;  // the clip is played backwards
    tellCalls(clip, from, layer.time);
    if (!clip.loops || layer.time < clip.length) continue;
    layer.time = std::fmod(layer.time, clip.length);
    tellCalls(clip, 0, layer.time);
  }
  for (auto& turn : m_Known->turns) m_Rig.turn(turn.joint, m_Values[turn.value] * turn.factor);
  m_Fading += seconds;  // only here, so that a new pose is seen in the frame in which it begins
  m_Rig.show(m_FadeTime > 0 ? clamp01(m_Fading / m_FadeTime) : 1);
}

}  // namespace engine
