// How the arguments of a call look to a script: a token for each, such as "%ui%s" for a handle and a text.
//
//     i  number, 32 bits        ui  the same without a sign     s  text, or nothing for a null pointer
//     ll number, 64 bits        ull the same without a sign     d, f  number with a fraction
//     si, usi  number, 16 bits  bt  number, 8 bits              b  truth of the lowest bit
//     c  text of one character  p   a pointer                   l, ul  as ll, ull
//
// Numbers are doubles in a script: a 64-bit id is exact only as decimal text, with "%s".
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string_view>
#include <type_traits>

namespace lua {

enum class Token : uint8_t { none, b, i, l, c, d, f, p, s, bt, si, ui, ul, ll, usi, ull };

// A value on its way into a script.
struct Argument {
    enum class Kind : uint8_t { nothing, truth, number, text, pointer };
    Kind kind = Kind::nothing;
    size_t length = 0;  // of the text
    union {
        double number = 0;
        const char* text;
        const void* pointer;
    };
};

constexpr Token tokenNamed(std::string_view name) {
    constexpr std::string_view names[] = {"",  "b",  "i",  "l",  "c",  "d",  "f",   "p",
                                          "s", "bt", "si", "ui", "ul", "ll", "usi", "ull"};
    for (size_t i = 1; i < std::size(names); ++i) {
        if (names[i] == name) return static_cast<Token>(i);
    }
    return Token::none;
}

// Takes the next argument's token off the front of a format; `none` at its end. Between two "%" only digits
// and small letters count, and what is no token stands for no argument.
constexpr Token nextToken(std::string_view& format) {
    while (!format.empty()) {
        char name[4] = {};
        size_t length = 0, i = 0;
        for (; i < format.size() && format[i] != '%'; ++i) {
            const bool counts =
                (format[i] >= 'a' && format[i] <= 'z') || (format[i] >= '0' && format[i] <= '9');
            if (counts && length < std::size(name)) name[length++] = format[i];
        }
        format.remove_prefix(i < format.size() ? i + 1 : i);
        const Token token = tokenNamed({name, length});
        if (token != Token::none) return token;
    }
    return Token::none;
}

// Whether a value of this type may stand for the token: nothing is cut off on the way.
template <class T>
constexpr bool fits(Token token) {
    using Value = std::decay_t<T>;
    switch (token) {
        case Token::none:
            return false;
        case Token::s:
            return std::is_convertible_v<Value, std::string_view> || std::is_null_pointer_v<Value>;
        case Token::p:
            return std::is_pointer_v<Value> || std::is_null_pointer_v<Value>;
        case Token::d:
        case Token::f:
            return std::is_floating_point_v<Value>;
        case Token::l:
        case Token::ul:
        case Token::ll:
        case Token::ull:
            return std::is_integral_v<Value> || std::is_enum_v<Value>;
        default:
            return (std::is_integral_v<Value> || std::is_enum_v<Value>)&&sizeof(Value) <= 4;
    }
}

constexpr Argument numberArgument(double value) {
    return {.kind = Argument::Kind::number, .number = value};
}

constexpr Argument integerArgument(Token token, int64_t value) {
    switch (token) {
        case Token::b:
            return {.kind = Argument::Kind::truth, .number = static_cast<double>(value & 1)};
        case Token::i:
            return numberArgument(static_cast<int32_t>(value));
        case Token::ui:
            return numberArgument(static_cast<uint32_t>(value));
        case Token::bt:
            return numberArgument(static_cast<int8_t>(value));
        case Token::si:
            return numberArgument(static_cast<int16_t>(value));
        case Token::usi:
            return numberArgument(static_cast<uint16_t>(value));
        case Token::ul:
        case Token::ull:
            return numberArgument(static_cast<double>(static_cast<uint64_t>(value)));
        default:
            return numberArgument(static_cast<double>(value));
    }
}

inline Argument textArgument(std::string_view text) {
    return {.kind = Argument::Kind::text, .length = text.size(), .text = text.data()};
}

// A text of one character; none for the code 0.
inline Argument characterArgument(uint8_t code) {
    static constexpr auto all = [] {
        std::array<char, 256> characters{};
        for (size_t i = 0; i < characters.size(); ++i) characters[i] = static_cast<char>(i);
        return characters;
    }();
    return textArgument({&all[code], code ? size_t(1) : 0});
}

template <class T>
Argument makeArgument(Token token, const T& value) {
    if constexpr (std::is_null_pointer_v<T>) {
        return {};
    } else if constexpr (std::is_floating_point_v<T>) {
        return numberArgument(value);
    } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
        if (token == Token::c) return characterArgument(static_cast<uint8_t>(value));
        return integerArgument(token, static_cast<int64_t>(value));
    } else if constexpr (std::is_pointer_v<T>) {
        if constexpr (std::is_convertible_v<T, std::string_view>) {
            if (token == Token::s) return value ? textArgument(value) : Argument();
        }
        return {.kind = Argument::Kind::pointer, .pointer = value};
    } else {
        return textArgument(value);
    }
}

// Never defined: a format that leads here doesn't compile.
void theFormatDoesntFitTheArguments();

// A format for arguments of these types.
template <class... Arguments>
class Format {
public:
    consteval Format(const char* text) {
        constexpr std::array<bool (*)(Token), sizeof...(Arguments) + 1> fitting = {&fits<Arguments>...,
                                                                                   nullptr};
        std::string_view rest = text;
        size_t count = 0;
        for (Token token; (token = nextToken(rest)) != Token::none; m_tokens[count++] = token) {
            if (count == sizeof...(Arguments) || !fitting[count](token)) theFormatDoesntFitTheArguments();
        }
        if (count != sizeof...(Arguments)) theFormatDoesntFitTheArguments();
    }
    constexpr Token operator[](size_t index) const { return m_tokens[index]; }

private:
    std::array<Token, sizeof...(Arguments) + 1> m_tokens{};
};

}  // namespace lua
