#pragma once

#include <cstddef>
#include <vector>

namespace engine {

class AspectFitter;
class Graphic;
class LayoutElement;
class LayoutGroup;
class Object;
class Rect;

// Keeps the layout groups of a canvas up to date. Its "roots" are the groups that stand in no other group. A root is
// laid out again, with all groups in it, when anything has changed that its layout depends on.
class LayoutRunner {
public:
    // Finds the roots. To be called when objects have come or gone.
    void Collect(Object& root);
    // Lays out the roots that have changed, and returns how many these were.
    int Run();

private:
    // An object in a root, or the root's own object. All but Place may be null.
    struct Part {
        Rect* Place;
        Graphic* Content;
        LayoutGroup* Group;
        LayoutElement* Element;
    };
    // A group or an object with a ContentSizeFitter that stands in no group; or any object with an AspectFitter.
    struct Root {
        Rect* Place;
        AspectFitter* Aspect;             // null for the former
        std::size_t FirstPart, PartsEnd;  // its parts lie in _parts, from the first to the one before PartsEnd
        std::size_t Key = 0;              // the KeyOf when it was laid out last
    };
    // Adds the roots among the object and all below it. `around` is the group that the object stands in, or null.
    void AddRoots(Object& object, const LayoutGroup* around);
    // Adds the object and all that its layout places.
    void AddParts(Object& object);
    // A number that changes whenever the root has to be laid out again.
    std::size_t KeyOf(const Root& root) const;

    std::vector<Root> _roots, _rootsBefore;  // found by this Collect and by the one before
    std::vector<Part> _parts;
};

}  // namespace engine
