import Search from 'lucide-react/icons/search';
import { Input } from '../../../ui';

interface PathSearchProps {
  'aria-label': string;
  placeholder: string;
  value: string;
  onChange: (text: string) => void;
}

/** Filters a table of paths. A dialog around it gives it the first focus. */
export function PathSearch(props: PathSearchProps) {
  return <Input {...props} icon={Search} inputProps={{ 'data-autofocus': '' }} />;
}
