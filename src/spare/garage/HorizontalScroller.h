#pragma once

#include "spare/garage/CardScroller.h"

namespace vexa {

// Cards in a row, each of which does something when it is touched.
class HorizontalScroller : public CardScroller {
public:
    CardAction OnClick;

private:
    void ShowItem(Object& item, int index) override;
};

}  // namespace vexa
