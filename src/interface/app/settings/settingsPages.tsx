import type { ReactNode } from 'react';
import { productServices } from '../../../shared/productServices';
import type { SettingsSection as PageName } from '../../state/settingsSections';
import { McpServerSection } from './agent/McpServerSection';
import { OpenAiKey } from './ai/OpenAiKey';
import { FetchingSettings } from './FetchingSettings';
import { AwsFiles } from './general/AwsFiles';
import { ConnectionLimit } from './general/ConnectionLimit';
import { CrashReporting } from './general/CrashReporting';
import { DefaultProfile } from './general/DefaultProfile';
import { EditorTheme } from './general/EditorTheme';
import { ExcludedRegions } from './general/ExcludedRegions';
import { FontFamily } from './general/FontFamily';
import { HttpsCertificates } from './general/HttpsCertificates';
import { IncludedProfiles } from './general/IncludedProfiles';
import { OpenInBrowser } from './general/OpenInBrowser';
import { ProxySettings } from './general/ProxySettings';
import { RegionLoading } from './general/RegionLoading';
import { Updates } from './general/Updates';
import { AwsConfigSample } from './offline/AwsConfigSample';
import { LocalAccessKey } from './offline/LocalAccessKey';
import { LocalEndpoints } from './offline/LocalEndpoints';
import { LocalPort } from './offline/LocalPort';
import { LocalRegions } from './offline/LocalRegions';
import { SaveOfflineSettings } from './offline/SaveOfflineSettings';
import { WorkspaceSection } from './workspace/WorkspaceSection';

/** What stands on each page, one line a block. */
export const settingsPages: Record<PageName, ReactNode> = {
  General: (
    <>
      <OpenInBrowser />
      <DefaultProfile />
      <IncludedProfiles />
      <AwsFiles />
      <ExcludedRegions />
      <RegionLoading />
      {productServices.updates && <Updates />}
      <EditorTheme />
      <FontFamily />
      <HttpsCertificates />
      <ProxySettings />
      <ConnectionLimit />
      {productServices.crashReports && <CrashReporting />}
      <WorkspaceSection />
    </>
  ),
  AI: (
    <>
      <OpenAiKey />
      <McpServerSection />
    </>
  ),
  'Offline Settings': (
    <>
      <LocalPort />
      <LocalRegions />
      <LocalAccessKey />
      <LocalEndpoints />
      <AwsConfigSample />
      <SaveOfflineSettings />
    </>
  ),
  'Fetching Settings': <FetchingSettings />,
};
