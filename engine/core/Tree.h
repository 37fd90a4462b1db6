#pragma once
// The text form of templates (*.template, one object with all below it) and scenes (*.scene, any number of them):
//
//   # A hero's card in the list of heroes.
//   HeroCard card 300x420                          an object, what it is made of, its size
//     Portrait picture top 280x280
//     Name     title "Unnamed" bottom=0,90
//     Badges   bottom=0,20 + Row spacing=8         a component with its settings
//       Badge  badge color=#2080ff
//       Badge  badge off                           switched off
//
// A line is an object; deeper lines lie below it. After its name stand, in any number and order:
//   card              another template, whose objects and settings this one takes over; lines below may change them
//   Row               a component; "+ Row" in the middle of a line means the same
//   + Row             a line that starts with "+" continues the object of the line above
//   spacing=8         a setting of the component named before it, else of the first that has such a field
//   "Unnamed"         short for text="Unnamed"
//   off               switched off
//   at=0,1.5,0  turn=0,90,0  scale=2  layer=28     the pose in the parent's space, and the layer
//   top=0,-60  left  bottom-right=-20,20  center   a rectangle's place; top: its upper side at its parent's
//   fill  fill=10  fill-top  fill-left=0,0         stretched with the parent; fill=10 leaves 10 on each side
//   300x420  pivot=0,1                             its size and its pivot
//   fill-top 0x100                                 as wide as its parent, 100 high; 20x100 would be 20 wider
// Star*5 instead of a name makes five objects called Star.
//
// A component's field m_Name needs no line: it refers to the nearest object called Name below the component's own
// object, or, if the field is of a component type, to that object's component. Where no such object exists, it refers
// to a component of its own object. (m_NameRT and m_NameCG may mean Name as well.) A list takes all objects of that
// name; if there is only one, the list takes its children, if they have the right type. Value.h tells how values are
// written. A reference is written as a path of names, `target=Footer/Buy`, or as the name of a template. An event does
// what Operation.h tells: `clicked=close`. The root of HeroCard.template, called HeroCard, carries the component
// HeroCard.

#include <functional>

#include "engine/core/Value.h"

namespace engine {

struct TreeNode {
  struct Word {
    std::string key;  // empty if the word has none
    Value value;
    int line;
  };
  std::string name;
  int line = 0;
  std::vector<Word> words;
  std::vector<TreeNode> children;
};

// Is told what is wrong in which line. That line is left out, and the rest is still read.
using TreeMistake = std::function<void(int line, const std::string& what)>;
std::vector<TreeNode> parseTree(std::string_view text, const TreeMistake& mistake);

}  // namespace engine
