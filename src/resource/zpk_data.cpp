/*
 * Loads packages and hands out their frames and textures. A request for a free texture calls
 * doWork(), which queues a read when the file is there and a download when it isn't. The read
 * decodes the pictures into m_content on a worker, and doThreadPaint() fills the textures with
 * them from the main loop. Frames and textures exist as objects before that, so callers can hold
 * them early. The manager counts down the time of packages that were let go and then clears their
 * textures, unless somebody outside still refers to one.
 */
#include "resource/zpk_data.h"

#include <utility>

#include "base/deployment.h"
#include "base/file_tools.h"
#include "base/lookup.h"
#include "engine/files.h"
#include "engine/image_file.h"
#include "engine/log.h"
#include "resource/c_downloader.h"
#include "resource/zq_animation_cache.h"

using engine::Files;

static constexpr float secondsUnused = 10;

// Frames.

CZPKDataElement::CZPKDataElement(const stuZPKFramesData& description, CZPKData& package)
    : m_key(description.key),
      m_folder(description.folder),
      m_package(package),
      m_frame(
          engine::make<QXSpriteFrame>(nullptr, engine::Rect(), false, engine::Vec2(),
                                      engine::Size(description.originalWidth, description.originalHeight))) {
    m_frame->setZPKDataElement(this);
}

// The frame is reference-counted and may outlive the element, so its pointer back is cleared.
CZPKDataElement::~CZPKDataElement() {
    m_frame->setZPKDataElement(nullptr);
}

// For 1200007 the last three digits give 7, so the next name is 1200008. After 999 the result is
// empty, since a carry would change the digits before.
std::string CZPKDataElement::nextName() const {
    constexpr size_t digits = 3;
    const std::string name = getName();
    if (name.size() < digits) return "";
    const int next = std::atoi(name.substr(name.size() - digits).c_str()) + 1;
    return next < 1000 ? name.substr(0, name.size() - digits) + engine::format("%03d", next) : "";
}

CZPKDataElement* CZPKDataElement::nextElement() const {
    const std::string name = nextName();
    return name.empty() ? nullptr : m_package.searchElementForName(std::atoll(name.c_str()));
}

QXTexture2D* CZPKDataElement::getTexutre2D() const {
    return m_package.getPublicTexture2D(m_texture, true);
}

bool CZPKDataElement::isStatusOK() const {
    const QXTexture2D* texture = getTexutre2D();
    return texture && texture->isStatusOK();
}

QXSpriteFrame* CZPKDataElement::getSpriteFrame() {
    // Not called earlier, because initInfo() does its work only once and would then miss the data
    // for good.
    if (m_package.isInitFrameRead()) initInfo();
    getTexutre2D();  // starts loading the texture if it isn't in memory
    return m_frame;
}

void CZPKDataElement::initInfo() {
    if (std::exchange(m_isComplete, true)) return;
    if (const stuFramesRead* info = m_package.getFrameInfo(m_key)) {
        m_texture = info->texture;
        m_frame->init(m_package.getPublicTexture2D(m_texture, false), info->rect, false, info->offset,
                      info->originalSize);
        if (!m_frame->isClearPolygon()) {
            m_frame->setPolygon(engine::Polygon::create(info->originalSize, info->vertices,
                                                        info->textureCoordinates, info->triangles));
        }
    }
    // Also reached when the file has no frame of this key; init() is then left out.
    m_frame->setLoadOK(true);
}

// Packages.

struct CZPKData::Content {
    resource::PackageFrames frames;
    std::map<int, engine::Ref<engine::Image>> images;  // by the index of their texture
};

// Null when the picture is broken.
static engine::Ref<engine::Image> decodePicture(std::span<const uint8_t> bytes, const std::string& path) {
    auto image = engine::Ref<engine::Image>::adopt(new engine::Image);
    return engine::decodeCompressedPvr(*image, bytes, path) ? image : nullptr;
}

// Reads one picture of a package's file again, without the others.
static engine::ImageOrigin originOf(const std::string& path, const stuZPKMetaData& place) {
    // Path and place are captured by value, so the function doesn't depend on the package's life.
    // The buffer shrinks to what read() returns, and to nothing when the file can't be opened.
    return engine::ImageOrigin([path, place] {
        const auto file = Files::getInstance().open(path);
        std::vector<uint8_t> bytes(place.size);
        bytes.resize(file ? file->read(place.offset, bytes.data(), bytes.size()) : 0);
        return decodePicture(bytes, path);
    });
}

CZPKData::CZPKData(const stuZPKDBSaveResMD5& record) : m_record(record), m_name(std::to_string(record.id)) {
    CZPKDataMgr::hInstance().enter(this);
}

CZPKData::~CZPKData() {
    // Textures are reference-counted too and may outlive the package.
    for (const auto& [index, texture] : m_textures) texture->setZPKInstance(nullptr);
    CZPKDataMgr::hInstance().leave(this);
}

static std::string fileOf(const std::string& package) {
    return "resource1/" + package + ".zpk";
}

std::string CZPKData::getFullPath() const {
    const std::string name = fileOf(m_name), found = Files::getInstance().fullPath(name);
    return found.empty() ? Files::getInstance().getWritablePath() + name : found;
}

bool CZPKData::isZPKExist() const {
    return Files::getInstance().exists(getFullPath());
}

void CZPKData::doWork() {
    // A failed package keeps Work::failed and isn't tried again. One whose textures were cleared
    // has its frames but not the status, so it loads once more.
    if (m_work != Work::none || (m_areFramesRead && isStatusOK())) return;
    m_work = Work::underWay;
    // Reset before a job is queued, because the worker threads read it from then on.
    m_isFresh = false;
    if (isZPKExist()) {
        queueRead();
    } else {
        queueDownload();
    }
}

void CZPKData::queueRead() {
    ZQAnimationCache::getInstance().addThreadInstance("_ZPK_DATA_WORK_" + m_name, this);
}

void CZPKData::queueDownload() {
    ZQAnimationCache::getInstance().addThreadDownLoadZPK("_ZPK_DATA_DOWN_" + m_name, this);
}

// A file that isn't the right one is fetched again, but only once: the host may have another one than the
// record says.
bool CZPKData::doThreadWork(const std::string&) {
    m_content = read();
    // Kept in a local variable, because the paint job may already have moved m_content away when
    // this method returns. After queueing the next job nothing here touches the members, which is
    // how they do without a lock.
    const bool isRead = m_content != nullptr;
    if (!isRead && !m_isFresh) {
        queueDownload();
    } else {
        ZQAnimationCache::getInstance().addThreadPaintInstance(this);  // which takes the content
    }
    return isRead;
}

std::unique_ptr<CZPKData::Content> CZPKData::read() const {
    const std::string path = getFullPath();
    const std::vector<uint8_t> file = Files::getInstance().readBytes(path);
    auto content = std::make_unique<Content>();
    // Has to come first: it checks that every texture of the record lies inside the file, and
    // subspan() below relies on that.
    if (!resource::readPackage(file, m_record, content->frames)) return nullptr;
    for (const auto& [index, texture] : m_record.textures) {
        const auto image = decodePicture(std::span(file).subspan(texture.offset, texture.size), path);
        if (!image) return nullptr;
        image->setOrigin(originOf(path, texture));
        content->images[index] = image;
    }
    return content;
}

bool CZPKData::doThreadDownLoad() {
    const std::string url = base::deployment().resourceAddress + "public/phone/resource1/" + m_name + ".mpk";
    std::string path = getFullPath();
    // An installed file can't be replaced, but one among the updated files is found before it.
    if (!path.starts_with(Files::getInstance().getWritablePath()))
        path = base::updateFolder() + fileOf(m_name);
    // Set before queueRead(), so that the decode thread gives up on a wrong file instead of
    // queueing another download.
    m_isFresh = true;
    if (CDownloader().DownFile(url, path)) {
        queueRead();
        return true;
    }
    engine::log("download error[%s][%s]", url.c_str(), path.c_str());
    // m_content is null here, so doThreadPaint() takes this as a failure and tells the waiters.
    ZQAnimationCache::getInstance().addThreadPaintInstance(this);
    return false;
}

bool CZPKData::doThreadPaint() {
    const std::unique_ptr<Content> content = std::move(m_content);
    m_work = content ? Work::none : Work::failed;
    if (content) paint(*content);
    // The map is emptied before the first call, so a waiter may enter itself again from its
    // callback and is then told at the next load. m_work is settled by now too, so after a success
    // a callback may start that load.
    for (const auto& [name, waiter] : std::exchange(m_waiters, {})) {
        if (content) {
            waiter->onFoldersPaintEnd(this);
        } else {
            waiter->onFoldersError(this);
        }
    }
    return content != nullptr;
}

void CZPKData::paint(const Content& content) {
    // Copied at the first load only, because getFrameInfo() gives out pointers into m_frames that
    // a later copy could invalidate.
    if (!std::exchange(m_areFramesRead, true)) m_frames = content.frames;
    for (const auto& [index, image] : content.images) {
        // Not null, since the indexes come from the record. It passes false because m_work is
        // already none, and a texture that is still free would start another load.
        QXTexture2D* texture = getPublicTexture2D(index, false);
        if (texture->isStatusOK()) continue;
        texture->fill(*image);
        texture->doSuccesStatus();
    }
    removeQXTexture2D();  // who wanted them may have left meanwhile
}

CZPKDataElement* CZPKData::newZPKDataElement(const stuZPKFramesData& description) {
    auto& element = m_elements[description.key];
    if (!element) element = std::make_unique<CZPKDataElement>(description, *this);
    return element.get();
}

CZPKDataElement* CZPKData::searchElementForName(int64_t key) const {
    auto found = m_elements.find(key);
    return found == m_elements.end() ? nullptr : found->second.get();
}

const stuFramesRead* CZPKData::getFrameInfo(int64_t key) const {
    return base::findIn(m_frames, key);
}

// Textures.

QXTexture2D* CZPKData::getPublicTexture2D(int index, bool startLoad) {
    auto found = m_textures.find(index);
    if (found == m_textures.end()) {
        auto known = m_record.textures.find(index);
        if (known == m_record.textures.end()) return nullptr;
        QXTexture2D* texture = QXTexture2D::create();
        texture->doFreeStatus();
        texture->setSize(engine::Size(known->second.width, known->second.height));
        found = m_textures.emplace(index, texture).first;
        texture->setZPKInstance(this);
    }
    if (startLoad && found->second->isFreeStatus()) doWork();
    return found->second;
}

bool CZPKData::isStatusOK() const {
    // all_of() is true for an empty map, so without the first test a package that has made no
    // texture yet would count as loaded.
    return !m_textures.empty() && std::all_of(m_textures.begin(), m_textures.end(),
                                              [](const auto& entry) { return entry.second->isStatusOK(); });
}

bool CZPKData::isTexture2DUsed() const {
    // If three frames hold texture 2, own[2] is 3, and the package's reference makes 4. A count of
    // 5 or more means that somebody else uses it.
    std::map<int, int> own;  // references of the package and its frames, by index
    for (const auto& [key, element] : m_elements) own[element->getID()] += element->holdsTexture();
    return std::any_of(m_textures.begin(), m_textures.end(), [&own](const auto& entry) {
        return entry.second->getReferenceCount() > own[entry.first] + 1;
    });
}

void CZPKData::releaseTextrue2D() {
    // One texture in use keeps them all, as a load reads the whole package anyway.
    if (isTexture2DUsed()) return;
    for (const auto& [index, texture] : m_textures) texture->clearMemory();
}

void CZPKData::addQXTexture2D() {
    CZPKDataMgr::hInstance().addZPKData(this);
}

void CZPKData::removeQXTexture2D() {
    CZPKDataMgr::hInstance().freeZPKData(this);
}

// All packages.

CZPKDataMgr& CZPKDataMgr::hInstance() {
    // Never deleted, so packages that are destroyed at exit can still call leave().
    static auto* instance = new CZPKDataMgr;
    return *instance;
}

void CZPKDataMgr::leave(CZPKData* package) {
    m_all.erase(package);
    m_unused.erase(package);
}

CZPKDataElement* CZPKDataMgr::searchElementForName(int64_t key) const {
    // The set is ordered by address, so if two packages know the same key, which one answers isn't
    // fixed.
    for (const CZPKData* package : m_all) {
        if (CZPKDataElement* element = package->searchElementForName(key)) return element;
    }
    return nullptr;
}

void CZPKDataMgr::freeZPKData(CZPKData* package) {
    // Starts the time anew for a package that is already waiting.
    m_unused[package] = secondsUnused;
}

void CZPKDataMgr::update(float seconds) {
    for (auto entry = m_unused.begin(); entry != m_unused.end();) {
        entry->second -= seconds;
        if (entry->second >= 0) {
            ++entry;
            continue;
        }
        // Looks for users again. The entry goes either way, so a package that is still in use is
        // next considered after another freeZPKData().
        entry->first->releaseTextrue2D();
        entry = m_unused.erase(entry);
    }
}
