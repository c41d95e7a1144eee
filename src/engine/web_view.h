// Shows a web page in the scene: its text, which scrolls. Pages with nothing but pictures stay empty.
#pragma once

#include "engine/color_layer.h"
#include "engine/http_client.h"
#include "engine/label.h"
#include "engine/scroll_view.h"

namespace engine {

class WebView : public ScrollView {
public:
    using PageCallback = Callback<void(WebView*, const std::string& url)>;

    static WebView* create() { return make<WebView>(); }
    bool init() override;

    // Fetches a page; the one before stays until the new one has come. Pages fit the view's width.
    void load(const std::string& url);
    const std::string& getUrl() const { return m_url; }
    std::string getText() const { return m_text->getString(); }

    // Asked before a page is fetched; without it every page is.
    void setShouldStartCallback(const Callback<bool(WebView*, const std::string& url)>& callback) {
        m_shouldStart = callback;
    }
    void setFinishedCallback(const PageCallback& callback) { m_finished = callback; }
    void setFailedCallback(const PageCallback& callback) { m_failed = callback; }

protected:
    void arrange() override;

private:
    void answered(const HttpResponse& response);

    Ref<ColorLayer> m_paper;
    Ref<Label> m_text;
    std::string m_url;
    Callback<bool(WebView*, const std::string&)> m_shouldStart;
    PageCallback m_finished, m_failed;
};

}  // namespace engine
