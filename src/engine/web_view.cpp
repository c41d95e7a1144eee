/*
 * Fetches a page and shows its words as black text on white paper that scrolls. load() asks for
 * the page and remembers its address, answered() drops late answers, has PageReader turn the body
 * into plain text, and arrange() fits the text and the scrolled area to the node's width.
 * PageReader goes through the page once, taking bytes from the front of m_rest and adding what is
 * to be seen to m_text.
 */
#include "engine/web_view.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <set>
#include <string_view>
#include <unordered_map>

#include "engine/unicode.h"

namespace engine {

static constexpr float margin = 10;  // between the text and the paper's edge

namespace {

// Reads what a page says: without marks, scripts and styles, a line for each paragraph. A page may end
// anywhere.
class PageReader {
public:
    // Only a view is kept, so the page must outlive the reader.
    explicit PageReader(std::string_view page) : m_rest(page) {}

    std::string read() {
        // Such a text stays as it is, with its own line breaks and spaces and with entities
        // unread.
        if (m_rest.find('<') == std::string_view::npos) return std::string(m_rest);  // plain text
        while (!m_rest.empty()) {
            char first = m_rest.front();
            // Only a letter, a slash, "!" or "?" behind it makes "<" the start of a mark, so "a <
            // b" stays text.
            if (first == '<' && m_rest.size() > 1 &&
                (std::isalpha(static_cast<unsigned char>(m_rest[1])) || std::strchr("/!?", m_rest[1]))) {
                readMark();
            } else if (first == '&') {
                readEntity();
            } else {
                m_rest.remove_prefix(1);
                if (std::isspace(static_cast<unsigned char>(first))) {
                    addSpace();
                } else {
                    m_text.push_back(first);
                }
            }
        }
        return m_text;
    }

private:
    // Goes on after the next one, or to the end.
    void skipPast(std::string_view mark) {
        size_t found = m_rest.find(mark);
        // Without the mark the whole rest is dropped, which also ends the loops that wait for an
        // empty rest.
        m_rest.remove_prefix(found == std::string_view::npos ? m_rest.size() : found + mark.size());
    }

    // The word of letters and digits that starts at `at`, in lower case. A slash before it is skipped.
    std::string lowerCaseWord(size_t at) const {
        if (at < m_rest.size() && m_rest[at] == '/') ++at;
        std::string word;
        for (; at < m_rest.size() && std::isalnum(static_cast<unsigned char>(m_rest[at])); ++at)
            word += static_cast<char>(std::tolower(static_cast<unsigned char>(m_rest[at])));
        return word;
    }

    void readMark() {
        // Comments come first, because they may contain a ">" that doesn't end them.
        if (m_rest.starts_with("<!--")) return skipPast("-->");
        std::string name = lowerCaseWord(1);
        skipPast(">");
        static const std::set<std::string, std::less<>> silent = {"script", "style", "title"};
        if (silent.contains(name)) {
            // Other closing marks inside are passed over: in "<script>a</b>c</script>" the search
            // stops at "b", goes on and ends at "script".
            do skipPast("</");
            while (!m_rest.empty() && lowerCaseWord(0) != name);
            return skipPast(">");
        }
        static const std::set<std::string, std::less<>> lines = {
            "br", "p", "div", "li", "tr", "ul", "ol", "table", "section", "h1", "h2", "h3", "h4", "h5", "h6"};
        // Opening and closing marks both count, since lowerCaseWord() skips the slash. As
        // endLine() adds no second break, "<p>a</p><p>b</p>" gives two lines without an empty one
        // between.
        if (lines.contains(name)) endLine();
    }

    void readEntity() {
        static const std::unordered_map<std::string_view, const char*> names = {
            {"amp", "&"},   {"lt", "<"},    {"gt", ">"},     {"quot", "\""},  {"apos", "'"},
            {"nbsp", " "},  {"ldquo", "“"}, {"rdquo", "”"},  {"lsquo", "‘"},  {"rsquo", "’"},
            {"mdash", "—"}, {"ndash", "–"}, {"hellip", "…"}, {"middot", "·"}, {"copy", "©"}};
        size_t end = m_rest.find(';');
        // In "&amp;" the semicolon is at 4, which gives the three letters "amp". If it is missing
        // or further than 10 away, the name is empty and the "&" is plain text.
        std::string name(m_rest.substr(1, end == std::string_view::npos || end > 10 ? 0 : end - 1));
        std::string character;
        if (auto found = names.find(name); found != names.end()) {
            character = found->second;
        } else if (name.size() > 1 && name[0] == '#') {
            bool hexadecimal = name[1] == 'x' || name[1] == 'X';
            auto code = std::strtoul(name.c_str() + (hexadecimal ? 2 : 1), nullptr, hexadecimal ? 16 : 10);
            // "&#65;" and "&#x41;" both give "A". A code that is refused leaves the character
            // empty, and its text is shown as it was written.
            utf32ToUtf8(std::u32string(1, static_cast<char32_t>(code)), character);
        }
        if (character.empty()) {  // a mere "&"
            m_text += '&';
            m_rest.remove_prefix(1);
            return;
        }
        m_text += character;
        m_rest.remove_prefix(end + 1);
    }

    void addSpace() {
        if (!m_text.empty() && m_text.back() != ' ' && m_text.back() != '\n') m_text += ' ';
    }
    void endLine() {
        if (!m_text.empty() && m_text.back() == ' ') m_text.pop_back();
        if (!m_text.empty() && m_text.back() != '\n') m_text += '\n';
    }

    std::string_view m_rest;
    std::string m_text;
};

}  // namespace

bool WebView::init() {
    if (!ScrollView::init()) return false;
    m_paper = ColorLayer::create({255, 255, 255, 255});
    addProtectedChild(m_paper, -1);
    m_text = Label::create();
    m_text->setColor({0, 0, 0});
    // Placed by its upper left corner, so the text starts at the top however long it is.
    m_text->setAnchorPoint({0, 1});
    addChild(m_text);
    return true;
}

void WebView::arrange() {
    if (!m_text) return;  // not initialised yet
    const Size& size = storedContentSize();
    m_paper->setContentSize(size);
    // The width is set before the height is read. A node 400 wide gives the text 380; if that
    // makes it 600 high, the inner height is 620 and the text's top lies at 610.
    m_text->setBox({std::max(1.f, size.width - 2 * margin), 0});
    setInnerSize({size.width, m_text->getContentSize().height + 2 * margin});
    m_text->setPosition(margin, getInnerSize().height - margin);
}

void WebView::load(const std::string& url) {
    if (m_shouldStart && !m_shouldStart(this, url)) return;
    // Stored before the request, because answered() compares the answer with it.
    m_url = url;
    HttpClient::getInstance().get(url, "", {this, &WebView::answered});
}

void WebView::answered(const HttpResponse& response) {
    if (response.url != m_url) return;  // another page was asked for meanwhile
    if (!response.success) return m_failed(this, m_url);
    m_text->setString(PageReader(response.body).read());
    arrange();
    jumpToTop();
    m_finished(this, m_url);
}

}  // namespace engine
