/*
 * Lists sounds with a picture of their loudness and plays the one that is touched. Each row gets a
 * WaveImage with its clip and a click handler that calls play(). There is one AudioSource for all
 * rows, so starting a sound ends the one before. m_Playing remembers the touched image, and
 * onFrame() passes the source's progress on to it.
 */
#include "engine/core/ComponentClass.h"
#include "engine/core/Recipes.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "engine/interface/RowList.h"
#include "engine/sound/AudioSource.h"

namespace engine {

// An image of how loud a sound is from its beginning to its end. The part that has been played is bright.
class WaveImage : public Graphic {
 public:
  void show(std::shared_ptr<const AudioClip> clip) {
    m_Clip = std::move(clip);
    m_Heard = 0;
    redraw();
  }
  void setHeard(float share) {
    // Called in each frame while m_Playing is set, so it only draws again after a change.
    if (std::exchange(m_Heard, share) != share) redraw();
  }
  const std::shared_ptr<const AudioClip>& clip() const { return m_Clip; }

 protected:
  void draw(Drawing& drawing, const Plane& plane) override {
    if (!m_Clip) return;
    constexpr int BARS = 48;
    const Wave& wave = m_Clip->waitForWave();
    const Area all = area();
    const float wide = all.size().x / BARS;
    for (int i = 0; i < BARS; i++) {
      // Each bar begins where the one before ends, so no sample is left out. With fewer than 48
      // samples some bars are empty and count as silent.
      size_t from = wave.samples.size() * size_t(i) / BARS, to = wave.samples.size() * size_t(i + 1) / BARS;
      int loudest = 0;
      for (size_t k = from; k < to; k++) loudest = std::max(loudest, std::abs(int(wave.samples[k])));
      // A sample of 32768 gives half the height, so the loudest bar fills the image. Silence still
      // shows as a thin line, as half a bar is at least 1.
      float half = std::max(all.size().y * float(loudest) / 65536, 1.f), x = all.min.x + wide * float(i);
      Shape look;
      look.top = look.bottom = float(i) < m_Heard * BARS ? Color{} : m_Color;
      look.radius = wide * 0.3f;
      drawing.shape(plane, {{x, all.middle().y - half}, {x + wide * 0.7f, all.middle().y + half}}, look);
    }
  }

 private:
  std::shared_ptr<const AudioClip> m_Clip;
  float m_Heard = 0;
};
COMPONENT(WaveImage)

// The list of all sounds and songs. A touch plays one of them; a second touch stops it.
class SoundList : public Component {
 public:
  void onStarted() override {
    auto names = AudioClip::names();
    // Brings the songs to the front, which relies on names() ending with them: a, b, song becomes
    // song, a, b.
    std::rotate(names.begin(), names.end() - long(Recipes::names(".songs").size()), names.end());
    m_Rows->show(int(names.size()), [this, names](int index, Object& cell) {
      const std::string& name = names[size_t(index)];
      WaveImage* image = cell.below<WaveImage>();
      image->show(AudioClip::named(name));
      char seconds[16];
      std::snprintf(seconds, sizeof seconds, "%.2f", double(image->clip()->length));
      size_t dot = name.rfind('.');  // "AbilityButtonGui.UseSound" is played by the field m_UseSound of that class
      cell.find("Owner")->get<Label>()->setText(dot == name.npos ? "" : name.substr(0, dot));
      // Without a dot, npos + 1 is 0, and the whole name stays.
      cell.find("Name")->get<Label>()->setText(name.substr(dot + 1) + " <color=dim>" + seconds);
      Button& button = *cell.get<Button>();
      // A cell can be filled again for another row; without this, one click would also play the
      // earlier sound.
      button.clicked.clear();
      button.clicked.add(this, [this, image] { play(*image); });
    });
  }
  void onFrame() override {
    if (m_Playing)
      m_Playing->setHeard(
          m_Source->isPlaying() && m_Playing->clip() == m_Source->clip ? m_Source->time() / m_Source->clip->length : 0);
  }
  FIELDS(m_Rows, m_Source)

 private:
  void play(WaveImage& image) {
    // Has to be asked before stop(), or a second touch would start the sound again.
    bool wasPlaying = m_Source->isPlaying() && m_Source->clip == image.clip();
    if (m_Playing) m_Playing->setHeard(0);
    m_Source->stop();
    m_Source->clip = image.clip();
    m_Playing = image;
    if (!wasPlaying) m_Source->play();
  }
  Ref<RowList> m_Rows;
  Ref<AudioSource> m_Source;
  Ref<WaveImage> m_Playing;
};
COMPONENT(SoundList)

}  // namespace engine
