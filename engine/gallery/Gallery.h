#pragma once
// Shows what the engine can draw, page by page. The pages are the children of Pages in Gallery.scene; as many stand
// side by side as the window has room for. Somebody leafs through them with buttons or arrow keys, or takes pictures of
// all.

#include "engine/core/Engine.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"

namespace engine {

// Other words for all texts of a page, to see whether they fit.
ENUM(Words, uint8_t, English, Longer, Cyrillic)

class Gallery : public Component {
 public:
  int pageCount() const { return int(m_Pages->children().size()); }
  int shownCount() const;
  std::string show(int first);  // returns the name of the first page that is shown
  void speak(Words words);

  void onFilled() override;
  void onStarted() override;
  void onFrame() override;
  FIELDS(m_Pages, m_Name, m_Former, m_Next, m_Words)

 private:
  void goBack();
  Ref<Object> m_Pages;
  Ref<Label> m_Name;
  Ref<Button> m_Former, m_Next, m_Words;
  int m_First = 0;
  Words m_Spoken = Words::English;
  std::unordered_map<uint64_t, std::string> m_Originals;  // the texts in English, by the ids of their labels
};

// Writes PNG files of every page, one for each value of Words, then quits the program.
void takePictures(Engine& engine, const std::string& folder);

}  // namespace engine
