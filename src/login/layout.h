// The layouts that the game's scripts give the screens of the way in. A record holds texts by their keys,
// each a list such as "6000500002,502,78". A screen hands in its own values, which stay as they are unless
// the list has the pieces for all of them:
//
//     record.readAtLeast("strLoginBtnPicData", layout.loginButton);
//     record.readExactly("strRoleFrameName", label.fontSize, label.selected, label.normal, label.position);
#pragma once

#include <array>
#include <map>
#include <string>
#include <tuple>

#include "base/fields.h"

namespace login {

// What lists describe, besides texts, numbers, points, sizes and colours.
struct Placed {
    std::string picture;
    engine::Vec2 position;
};

// At one of the nine points of the window (GetWinDirPos).
struct Anchored {
    std::string picture;
    int anchor = 0;
    engine::Vec2 offset;

    Placed inWindow() const;
};

struct Animation {
    int64_t id = 0;  // 0: none
    engine::Vec2 position;
};

struct Unused {};  // a piece without a meaning

class LayoutRecord {
public:
    bool isSet = false;
    std::map<std::string, std::string> texts;

    std::string text(const std::string& key) const;  // empty when the script gave none

    template <class... Values>
    void readAtLeast(const char* key, Values&&... values) const {
        read(key, true, values...);
    }
    template <class... Values>
    void readExactly(const char* key, Values&&... values) const {
        read(key, false, values...);
    }

private:
    // Counts the pieces that the values take.
    struct Reader {
        base::Fields fields;
        size_t taken = 0;

        void take(Unused&);
        void take(std::string& text);
        void take(int& number);
        void take(float& fraction);
        void take(engine::Vec2& point);
        void take(engine::Size& size);
        void take(engine::Color3& color);
        void take(Placed& placed);
        void take(Anchored& anchored);
        void take(Animation& animation);
        template <class Value, size_t count>
        void take(std::array<Value, count>& values) {
            for (Value& value : values) take(value);
        }
    };

    template <class... Values>
    void read(const char* key, bool allowsMore, Values&... values) const {
        Reader reader{base::Fields(text(key), ",")};
        std::tuple<Values...> given;
        std::apply([&](auto&... value) { (reader.take(value), ...); }, given);
        const size_t count = reader.fields.count();
        if (count == reader.taken || (allowsMore && count > reader.taken)) std::tie(values...) = given;
    }
};

}  // namespace login

struct LoginUIPicData : login::LayoutRecord {};
struct RegisterPicData : login::LayoutRecord {};
struct SelectServerUIPicData : login::LayoutRecord {};
struct sSelectRoleLayerPicData : login::LayoutRecord {};
