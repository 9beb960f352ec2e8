//! What snippets use of the crate of the same name.
use std::future::Future;
use std::task::{Context, Poll, Waker};

pub struct Region(pub String);

impl Region {
    pub fn new(name: &'static str) -> Self {
        Region(name.to_string())
    }
}

pub struct BehaviorVersion;

impl BehaviorVersion {
    pub fn latest() -> Self {
        BehaviorVersion
    }
}

#[derive(Clone, Default)]
pub struct SdkConfig {
    pub region: String,
    pub endpoint: Option<String>,
}

pub fn defaults(_version: BehaviorVersion) -> SdkConfig {
    SdkConfig::default()
}

impl SdkConfig {
    pub fn region(mut self, region: Region) -> Self {
        self.region = region.0;
        self
    }
    pub fn endpoint_url(mut self, url: impl Into<String>) -> Self {
        self.endpoint = Some(url.into());
        self
    }
    pub async fn load(self) -> SdkConfig {
        self
    }
}

/** Nothing here ever waits for something else. */
pub fn block_on<T>(work: impl Future<Output = T>) -> T {
    let mut work = Box::pin(work);
    loop {
        if let Poll::Ready(result) = work.as_mut().poll(&mut Context::from_waker(Waker::noop())) {
            return result;
        }
    }
}
